import { CustomerInvitationApi } from '#api/customer-invitation-api.ts';
import { workerProfileRepositoryProvider } from '#api/endpoints.ts';
import { workerApplication } from '#demo/areas/worker-application.ts';
import { accountIdOf, people } from '#demo/people.ts';
import { inviterBindingProvider } from '#features/invitation/application/customer-invitation.ts';
import { bindInviter } from '#features/invitation/application/inviter-form-controller.ts';
import {
  applyForWechatConfirmation,
  deleteCertificationDocument,
  refreshWechatConfirmation,
  saveApplicationDraft,
  saveReceivingDetails,
  saveReceivingDraft,
  submitApplication,
  syncAlipayConfirmation,
  uploadCertificationDocument,
  uploadCommitmentVideo,
} from '#features/onboarding/application/application-changes.ts';
import { files } from '#platform/files/index.ts';
import type { Providers } from '#runtime/providers/index.ts';
import type { Step } from './step.ts';

const applicant = accountIdOf(people[3]);
const ownProfile = (app: Providers) => app.read(workerProfileRepositoryProvider);
const onboardingOf = (app: Providers) => ownProfile(app).getOnboarding();
const papersOf = async (app: Providers) => (await onboardingOf(app)).certification.documents;
const receivingForm = {
  values: {
    bankName: '宁波银行',
    cardNo: '6222 0212 3456',
    contactPhone: '13800000004',
    email: 'lu@example.cn',
  },
  region: {
    provinceCode: '330000',
    provinceName: '浙江省',
    cityCode: '330100',
    cityName: '杭州市',
    districtCode: '330106',
    districtName: '西湖区',
  },
  depositBankRegion: undefined,
};
const application = { displayName: '小陆', yearsExperience: 3, introduction: '擅长肩颈' };

async function uploadPaper(app: Providers, typeCode: string) {
  await files.write('paper.jpg', 'a photo');
  return uploadCertificationDocument(app, { typeCode, path: 'paper.jpg' });
}

/** From the first form to the video, in this order. */
export const applicantSteps: readonly Step[] = [
  {
    command: bindInviter,
    request: 'POST /customer/invitation/binding',
    async run(app, world) {
      const inviter = await world.signIn(people[0]);
      const { inviteCode } = await world.endpoint(CustomerInvitationApi).summary(inviter);
      await bindInviter(app, inviteCode);
    },
    times: async (app) => Number((await app.refresh(inviterBindingProvider)).eligibility === 'alreadyBound'),
  },
  {
    command: saveApplicationDraft,
    request: 'PATCH /worker/profile/application-draft',
    run: (app) => saveApplicationDraft(app, { ...application, yearsExperience: '3' }),
    times: async (app) => Number((await ownProfile(app).getProfile()).displayName === '小陆'),
    mayRepeat: true,
  },
  {
    command: uploadCertificationDocument,
    request: 'POST /worker/profile/certification-documents/*',
    run: (app) => uploadPaper(app, 'SELFIE'),
    times: async (app) => (await papersOf(app)).length,
    mayRepeat: true,
  },
  {
    command: deleteCertificationDocument,
    request: 'DELETE /worker/profile/certification-documents/*',
    run: async (app) => deleteCertificationDocument(app, (await papersOf(app))[0]?.id ?? ''),
    times: async (app) => 1 - (await papersOf(app)).length,
  },
  {
    command: saveReceivingDraft,
    request: 'PATCH /worker/profile/receiving-draft',
    run: (app) => saveReceivingDraft(app, receivingForm),
    times: async (app) => Number((await onboardingOf(app)).receivingAccount.detailsReadyForReview),
    mayRepeat: true,
  },
  {
    command: submitApplication,
    request: 'POST /worker/profile/application-submit',
    async run(app) {
      const { documentTypes } = (await onboardingOf(app)).certification;
      for (const { code } of documentTypes) await uploadPaper(app, code);
      await submitApplication(app, application);
    },
    times: async (app) => Number((await ownProfile(app).getProfile()).applicationStatus === 'pending'),
  },
  {
    command: saveReceivingDetails,
    request: 'PATCH /worker/profile/receiving-details',
    async run(app, { demo }) {
      const { approve, requestCorrection } = demo.use(workerApplication).actions;
      approve(applicant);
      requestCorrection(applicant, 'RECEIVING');
      // As it was saved already: some are asked to send it once more.
      await saveReceivingDetails(app, receivingForm);
    },
    times: async (app) => Number(!(await ownProfile(app).getProfile()).correctionTarget),
  },
  {
    command: applyForWechatConfirmation,
    request: 'POST /worker/profile/receiving-account/wechat-confirmation/apply',
    async run(app, { demo }) {
      demo.use(workerApplication).actions.openAccounts(applicant);
      await applyForWechatConfirmation(app, undefined);
    },
    times: async (app) =>
      Number((await onboardingOf(app)).wechatConfirmation.merchantConfirmNo !== undefined),
  },
  {
    command: refreshWechatConfirmation,
    request: 'POST /worker/profile/receiving-account/wechat-confirmation/refresh',
    run: (app) => refreshWechatConfirmation(app, undefined),
    times: () => 1,
    mayRepeat: true,
  },
  {
    command: syncAlipayConfirmation,
    request: 'PATCH /worker/profile/receiving-account/alipay/sync',
    run: (app) => syncAlipayConfirmation(app, undefined),
    times: async (app) => Number((await onboardingOf(app)).alipayReceiving?.confirmation.applicationCreated),
    mayRepeat: true,
  },
  {
    command: uploadCommitmentVideo,
    request: 'POST /worker/profile/commitment-video',
    async run(app) {
      await files.write('video.mp4', 'a promise');
      await uploadCommitmentVideo(app, { path: 'video.mp4', durationSeconds: 20 });
    },
    times: async (app) => Number((await onboardingOf(app)).commitmentVideo.status === 'PENDING_REVIEW'),
  },
];
