/** What the app's root needs of the way to the first order. */
export { commitmentVideoDiagnosticsProvider } from './data/commitment-video-diagnostics.ts';
