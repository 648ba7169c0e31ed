import { provider } from '#runtime/providers/index.ts';

/** Calls the listener whenever the technician's application may have moved on, until the returned function is called. */
type WorkerOnboardingChanges = (listener: () => void) => () => void;

export const workerOnboardingChangesProvider = provider<WorkerOnboardingChanges>(
  'workerOnboardingChanges',
  () => () => () => {},
  { keep: true },
);
