import { useEffect, useState } from 'react';
import {
  type WorkerProfileFields,
  workerProfileFields,
} from '#features/profile/domain/worker-profile-fields.ts';
import { workerProfileProvider, workerProfileRepositoryProvider } from '#features/profile/providers.ts';
import { asyncProvider, type Ref, useProviders } from '#runtime/providers/index.ts';
import { type ReceivingFormData, receivingFormFrom } from '../domain/receiving-form.ts';
import { type UnsavedFormName, unsavedFormsProvider } from '../domain/unsaved-forms.ts';

/** What a form begins with: what is saved, and over it what was typed before the app had to go. */
async function withUnsaved<Content extends object>(ref: Ref, form: UnsavedFormName, saved: Content) {
  const typed = (await ref.read(unsavedFormsProvider)?.read(form)) as Partial<Content> | undefined;
  return { ...saved, ...typed };
}

export const basicInfoFormProvider = asyncProvider('basicInfoForm', async (ref) => {
  const { profile } = await ref.need(workerProfileProvider);
  return withUnsaved<WorkerProfileFields>(ref, 'basicInfo', workerProfileFields(profile));
});

/** Nothing for businesses that can't be edited here. */
export const receivingFormProvider = asyncProvider(
  'receivingForm',
  async (ref) => {
    const saved = receivingFormFrom(await ref.read(workerProfileRepositoryProvider).getReceivingDetails());
    return saved && { saved, opened: await withUnsaved<ReceivingFormData>(ref, 'receiving', saved) };
  },
  { retry: false },
);

/** The content of a form while somebody fills it in. Each change is kept on the device until `forget` is called. */
export function useUnsavedForm<Content extends object>(name: UnsavedFormName, opened: Content) {
  const forms = useProviders().read(unsavedFormsProvider);
  const [initial] = useState(opened);
  const [content, setContent] = useState(initial);
  useEffect(() => {
    if (content !== initial) forms?.keep(name, content);
  }, [forms, name, content, initial]);
  return {
    content,
    change: (part: Partial<Content>) => setContent((present) => ({ ...present, ...part })),
    forget: () => forms?.forget(name),
  };
}
