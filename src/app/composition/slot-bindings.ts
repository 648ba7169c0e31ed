import { workerProfileProvider } from '#features/profile/providers.ts';
import { type Binding, override } from '#runtime/providers/index.ts';
import { accountScopedProvider } from '#shared/application/feature-slots.ts';

/** What features put into the slots that they share. */
export const slotBindings: readonly Binding[] = [override(accountScopedProvider, [workerProfileProvider])];
