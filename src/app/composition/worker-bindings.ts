import { customerWorkerRepositoryProvider } from '#features/workers/providers.ts';
import { type Binding, override } from '#runtime/providers/index.ts';
import type { Network } from './network-bindings.ts';

export const workerBindings = ({ signedIn }: Network): readonly Binding[] => [
  override(
    customerWorkerRepositoryProvider,
    signedIn(async () => (await import('#api/customer-workers-api.ts')).CustomerWorkersApi),
  ),
];
