import { asyncProvider } from '#runtime/providers/index.ts';
import { unsavedPart } from '#shared/application/unsaved-forms.ts';
import { workerProfileFields } from '../domain/worker-profile-fields.ts';
import { knownWorkerProfile } from './worker-profile-controller.ts';

/** What the form of the public details opens with: also what still waits for its review. */
export const publicProfileFormProvider = asyncProvider('publicProfileForm', async (ref) => {
  const saved = workerProfileFields(await knownWorkerProfile(ref), true);
  return { saved, touched: await unsavedPart(ref, 'publicProfile', saved) };
});
