import { workerProfileRepositoryProvider } from '#api/endpoints.ts';
import { asyncProvider } from '#runtime/providers/index.ts';
import { receivingFormFrom } from '../domain/receiving-form.ts';

/** Nothing for businesses that can't be edited here. */
export const savedReceivingFormProvider = asyncProvider(
  'savedReceivingForm',
  async (ref) => receivingFormFrom(await ref.watch(workerProfileRepositoryProvider).getReceivingDetails()),
  { retry: false },
);
