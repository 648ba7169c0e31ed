import { asyncProvider } from '#runtime/providers/index.ts';
import { unsavedPart } from '#shared/application/unsaved-forms.ts';
import { workerProfileFields } from '../domain/worker-profile-fields.ts';
import { workerProfileProvider } from './worker-profile-controller.ts';

/** What the form of the public details opens with: also what still waits for its review. */
export const publicProfileFormProvider = asyncProvider('publicProfileForm', async (ref) => {
  const { profile } = await ref.need(workerProfileProvider);
  const saved = workerProfileFields(profile, true);
  return { saved, touched: await unsavedPart(ref, 'publicProfile', saved) };
});
