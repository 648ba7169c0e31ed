import { workerProfileRepositoryProvider } from '#api/endpoints.ts';
import type { WorkerOnboardingModel } from '#api/worker-onboarding-models.ts';
import type { WorkerProfileModel } from '#api/worker-profile-models.ts';
import { StateError } from '#core/errors/state-error.ts';
import { workerProfileFrom } from '#features/profile/domain/worker-profile.ts';
import {
  type WorkerApplicationInput,
  type WorkerProfileFields,
  workerApplicationFrom,
  workerProfileFields,
} from '#features/profile/domain/worker-profile-fields.ts';
import { workerProfileChanges, workerProfileProvider } from '#features/profile/providers.ts';
import { command, type Providers, type Ref } from '#runtime/providers/index.ts';
import { savedNow } from '#shared/application/touched.ts';
import { alipayConfirmationQrProvider } from '../data/alipay-confirmation-qr-service.ts';
import { mustCorrect } from '../domain/correction.ts';
import type { AlipayReceivingState } from '../domain/receiving-confirmation-state.ts';
import {
  type ReceivingFormData,
  receivingDetailsBody,
  receivingDraftBody,
  receivingFormFrom,
  withTouched,
} from '../domain/receiving-form.ts';
import { savedReceivingFormProvider } from './saved-receiving-form.ts';

const repository = (ref: Ref) => ref.read(workerProfileRepositoryProvider);

/** Each answer is shown at once. Without one the backend is asked. */
const changesProfile = {
  lane: workerProfileChanges,
  renew: (ref: Ref, _: unknown, profile?: WorkerProfileModel) =>
    ref.notifier(workerProfileProvider).take({ profile }),
};
const changesOnboarding = {
  lane: workerProfileChanges,
  renew: (ref: Ref, _: unknown, onboarding?: WorkerOnboardingModel) =>
    ref.notifier(workerProfileProvider).take({ onboarding }),
};

export const saveApplicationDraft = command('saveApplicationDraft', {
  ...changesProfile,
  async send(ref: Ref, touched: Partial<WorkerProfileFields>) {
    const profile = workerProfileFrom(await savedNow(() => repository(ref).getProfile()));
    return repository(ref).saveDraft(workerApplicationFrom({ ...workerProfileFields(profile), ...touched }));
  },
  find: 'again',
  tellsElsewhere: '基本信息可能未保存，请返回查看',
});

/** Also for what comes before: the newest profile may fail to load. */
export const submissionElsewhere = '入驻申请可能未提交，请返回查看';

/** From then on nothing can be changed until a reviewer has decided. */
export const submitApplication = command('submitApplication', {
  ...changesProfile,
  send: (ref: Ref, application: WorkerApplicationInput) => repository(ref).submit(application),
  async find(ref) {
    const profile = await repository(ref).getProfile();
    return ['pending', 'approved'].includes(profile.applicationStatus) ? profile : undefined;
  },
  tellsElsewhere: submissionElsewhere,
  overtaken: '之前的申请已提交审核，这次的修改未提交',
});

/** A paper of the same type is replaced, so sending it twice does no harm. */
export const uploadCertificationDocument = command('uploadCertificationDocument', {
  ...changesOnboarding,
  send: (ref: Ref, { typeCode, path }: { readonly typeCode: string; readonly path: string }) =>
    repository(ref).uploadCertificationDocument(typeCode, path),
  find: 'again',
  tellsElsewhere: '证件照片可能未上传，请返回查看',
  unclear: '照片可能未上传，请检查网络后重试',
});

export const deleteCertificationDocument = command('deleteCertificationDocument', {
  ...changesOnboarding,
  send: (ref: Ref, documentId: string) => repository(ref).deleteCertificationDocument(documentId),
  async find(ref, documentId) {
    const onboarding = await repository(ref).getOnboarding();
    return onboarding.certification.documents.some(({ id }) => id === documentId) ? undefined : onboarding;
  },
  tellsElsewhere: '证件照片可能未移除，请返回查看',
});

const changesReceivingForm = {
  ...changesOnboarding,
  // Whoever has left the form while it was saved may have opened it again.
  renew(ref: Ref, _: unknown, onboarding?: WorkerOnboardingModel) {
    ref.invalidate(savedReceivingFormProvider);
    return changesOnboarding.renew(ref, _, onboarding);
  },
};

async function savedReceivingForm(ref: Ref) {
  const form = receivingFormFrom(await savedNow(() => repository(ref).getReceivingDetails()));
  if (!form) throw new StateError('仅支持个体工商户入驻');
  return form;
}

/** The account and the contact, before the approval. */
export const saveReceivingDraft = command('saveReceivingDraft', {
  ...changesReceivingForm,
  async send(ref: Ref, touched: Partial<ReceivingFormData>) {
    const saved = await savedReceivingForm(ref);
    return repository(ref).saveReceivingDraft(receivingDraftBody(withTouched(saved, touched), saved.values));
  },
  find: 'again',
  tellsElsewhere: '收款银行账号信息可能未保存，请返回查看',
});

/** After it: all that the bank needs to know. A correction can be made once. */
export const saveReceivingDetails = command('saveReceivingDetails', {
  ...changesReceivingForm,
  async send(ref: Ref, touched: Partial<ReceivingFormData>) {
    const form = withTouched(await savedReceivingForm(ref), touched);
    return repository(ref).saveReceivingDetails(receivingDetailsBody(form));
  },
  async find(ref, touched) {
    // Some send it as it was saved already, so that alone doesn't say that it has arrived.
    const { correctionTarget } = workerProfileFrom(await repository(ref).getProfile());
    if (mustCorrect(correctionTarget, 'receiving')) return undefined;
    const saved = await savedReceivingForm(ref);
    const textOf = (form: ReceivingFormData) => JSON.stringify(receivingDetailsBody(form));
    return textOf(saved) === textOf(withTouched(saved, touched))
      ? repository(ref).getOnboarding()
      : undefined;
  },
  tellsElsewhere: '收款主体资料可能未保存，请返回查看',
});

/** Has WeChat make a code by which the merchant confirms the account. */
export const applyForWechatConfirmation = command('applyForWechatConfirmation', {
  ...changesOnboarding,
  send: (ref: Ref, _: undefined) => repository(ref).syncWechatConfirmation(true),
  async find(ref) {
    const onboarding = await repository(ref).getOnboarding();
    return onboarding.wechatConfirmation.merchantConfirmNo === undefined ? undefined : onboarding;
  },
  tellsElsewhere: false,
});

/** Has the backend ask WeChat how far the confirmation is. */
export const refreshWechatConfirmation = command('refreshWechatConfirmation', {
  ...changesOnboarding,
  send: (ref: Ref, _: undefined) => repository(ref).syncWechatConfirmation(false),
  find: 'again',
  tellsElsewhere: false,
});

export const syncAlipayConfirmation = command('syncAlipayConfirmation', {
  ...changesOnboarding,
  send: (ref: Ref, _: undefined) => repository(ref).syncAlipayConfirmation(),
  find: 'again',
  tellsElsewhere: false,
});

/** Asks Alipay how far the confirmation is. Its code may have run out meanwhile, so that is fetched again, too. */
export function askAlipay(providers: Providers, { codeLink }: AlipayReceivingState) {
  if (codeLink) providers.invalidate(alipayConfirmationQrProvider(codeLink));
  return syncAlipayConfirmation(providers, undefined);
}

export const isVideoAccepted = ({ status = '' }: { readonly status?: string | undefined }) =>
  ['PENDING_REVIEW', 'APPROVED'].includes(status);

interface CommitmentVideoUpload {
  readonly path: string;
  readonly durationSeconds: number;
  readonly onProgress?: (sentBytes: number, totalBytes: number) => void;
}

/** May take minutes. Parts that have arrived needn't be sent again by the next try. */
export const uploadCommitmentVideo = command('uploadCommitmentVideo', {
  ...changesOnboarding,
  async send(ref: Ref, { path, durationSeconds, onProgress }: CommitmentVideoUpload) {
    const video = await repository(ref).uploadCommitmentVideo(durationSeconds, path, onProgress);
    if (video.status === 'REJECTED') throw new StateError('这段视频已被退回，请重新录制');
    if (!isVideoAccepted(video)) throw new StateError('未收到视频审核状态，请刷新确认');
    return video;
  },
  wish: ({ path, durationSeconds }) => [path, durationSeconds],
  async find(ref) {
    const video = await repository(ref).getCommitmentVideo();
    return isVideoAccepted(video) ? video : undefined;
  },
  tellsElsewhere: '承诺视频可能未提交，请返回查看',
  overtaken: '之前的视频已提交审核，这段未提交',
  unclear: '视频还没有传完，请检查网络后重新上传',
  renew: (ref, _, commitmentVideo) => ref.notifier(workerProfileProvider).take({ commitmentVideo }),
});
