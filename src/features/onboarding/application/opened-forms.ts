import { workerProfileRepositoryProvider } from '#api/endpoints.ts';
import { workerProfileFields } from '#features/profile/domain/worker-profile-fields.ts';
import { knownWorkerProfile } from '#features/profile/providers.ts';
import { asyncProvider } from '#runtime/providers/index.ts';
import { unsavedPart } from '#shared/application/unsaved-forms.ts';
import { type ReceivingFormData, receivingFormFrom } from '../domain/receiving-form.ts';

/** What each form shows: what is saved, and over it what somebody has touched and not saved yet. */
export const basicInfoFormProvider = asyncProvider('basicInfoForm', async (ref) => {
  const saved = workerProfileFields(await knownWorkerProfile(ref));
  return { saved, touched: await unsavedPart(ref, 'basicInfo', saved) };
});

/** Nothing for businesses that can't be edited here. */
export const receivingFormProvider = asyncProvider(
  'receivingForm',
  async (ref) => {
    const saved = receivingFormFrom(await ref.read(workerProfileRepositoryProvider).getReceivingDetails());
    if (!saved) return undefined;
    return { saved, touched: await unsavedPart<ReceivingFormData>(ref, 'receiving', saved) };
  },
  { retry: false },
);
