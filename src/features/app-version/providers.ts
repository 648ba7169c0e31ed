export { appVersionLifecycleProvider } from './domain/app-version-lifecycle.ts';
