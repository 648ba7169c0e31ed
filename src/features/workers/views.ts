/** What other features draw with, and the hooks that go with it. */
export { WorkerTravelText } from './presentation/worker-travel-text.tsx';
