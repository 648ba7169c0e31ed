/** What the application's root binds for the way to the first order. */
export { commitmentVideoDiagnosticsProvider } from './domain/commitment-video-diagnostics.ts';
export { commitmentVideoDraftStoreProvider } from './domain/commitment-video-drafts.ts';
export { paperStoreProvider } from './domain/kept-papers.ts';
