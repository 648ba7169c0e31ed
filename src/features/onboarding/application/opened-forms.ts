import { workerProfileRepositoryProvider } from '#api/endpoints.ts';
import {
  type WorkerProfileFields,
  workerProfileFields,
} from '#features/profile/domain/worker-profile-fields.ts';
import { workerProfileProvider } from '#features/profile/providers.ts';
import { asyncProvider } from '#runtime/providers/index.ts';
import { withUnsaved } from '#shared/application/unsaved-forms.ts';
import { type ReceivingFormData, receivingFormFrom } from '../domain/receiving-form.ts';

export const basicInfoFormProvider = asyncProvider('basicInfoForm', async (ref) => {
  const { profile } = await ref.need(workerProfileProvider);
  return withUnsaved<WorkerProfileFields>(ref, 'basicInfo', workerProfileFields(profile));
});

/** Nothing for businesses that can't be edited here. */
export const receivingFormProvider = asyncProvider(
  'receivingForm',
  async (ref) => {
    const saved = receivingFormFrom(await ref.read(workerProfileRepositoryProvider).getReceivingDetails());
    if (!saved) return undefined;
    const opened = await withUnsaved<ReceivingFormData>(ref, 'receiving', saved);
    // The backend may have learnt more since: an approval brings the business and its owner.
    return { saved, opened: { ...opened, values: { ...saved.values, ...opened.values } } };
  },
  { retry: false },
);
