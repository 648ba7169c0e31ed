import { afterAll, beforeAll, describe, expect, test, vi } from 'vitest';
import type { PostModel } from '#api/social-content-models.ts';
import { demoPassword } from '#demo/areas/sessions.ts';
import { workerApplication } from '#demo/areas/worker-application.ts';
import type { RequestPattern } from '#demo/control.ts';
import { accountIdOf, people, smsCode } from '#demo/people.ts';
import { openWorld, type World } from '#demo/testing/open-world.ts';
import { accountBlockRelationshipProvider, setAccountBlocked } from '#features/account-blocks/providers.ts';
import {
  customerAddressesProvider,
  removeAddress,
  saveAddress,
  setDefaultAddress,
} from '#features/address/application/customer-addresses.ts';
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
} from '#features/application/application/application-changes.ts';
import { authProvider } from '#features/auth/providers.ts';
import {
  commentOnPost,
  deletePostComment,
  setPostLiked,
} from '#features/content/application/post-commands.ts';
import {
  accountContentRepositoryProvider,
  accountHomepageProvider,
  setFollowing,
} from '#features/content/providers.ts';
import { accountBindingsProvider } from '#features/profile/application/account-bindings.ts';
import { accountProfileProvider, saveAccountProfile } from '#features/profile/application/account-profile.ts';
import {
  bindContact,
  VerificationBindingController,
} from '#features/profile/application/verification-binding-controller.ts';
import { workerProfileRepositoryProvider } from '#features/profile/providers.ts';
import { forgetViews } from '#features/worker-relations/application/worker-relations.ts';
import { files } from '#platform/files/index.ts';
import { type AnyCommand, Container, notifier } from '#runtime/providers/index.ts';
import { bindingsFor } from './index.ts';

// The real application, on a device that keeps everything in memory.
vi.stubGlobal('caches', { delete: async () => true });
vi.mock('#platform/secure-storage/index.ts', async (original) => {
  const module = await original<typeof import('#platform/secure-storage/index.ts')>();
  return { ...module, secureStorage: module.memorySecureStorage() };
});
vi.mock('#platform/files/index.ts', async (original) => {
  const module = await original<typeof import('#platform/files/index.ts')>();
  return { ...module, files: module.memoryFiles() };
});
vi.mock('#platform/database/index.ts', async (original) => {
  const module = await original<typeof import('#platform/database/index.ts')>();
  return { ...module, openDatabase: module.openMemoryDatabase };
});

/** One change that a person makes, and of which the answer gets lost. */
interface Step {
  /** Nothing for what has another shape: a new password ends the sign-in. */
  readonly command?: AnyCommand;
  /** Whose answer is lost. */
  readonly request: RequestPattern;
  readonly run: (app: Container, world: World) => Promise<unknown>;
  /** How often it has happened, as the backend says. */
  readonly times: (app: Container, world: World) => number | Promise<number>;
  /** Sending it again does no harm. */
  readonly mayRepeat?: true;
}

const addresses = (app: Container) => app.refresh(customerAddressesProvider);

const addressBody = {
  contactName: '林晓棠',
  contactGender: 'FEMALE',
  contactPhone: '13800000001',
  mapAddress: '文新家园 5 幢',
  formattedAddress: '浙江省杭州市西湖区文二西路 188 号',
  provinceCode: '330000',
  provinceName: '浙江省',
  cityCode: '330100',
  cityName: '杭州市',
  districtCode: '330106',
  districtName: '西湖区',
  latitude: 30.2863,
  longitude: 120.1052,
  label: null,
};

const technician = accountIdOf(people[2]);

async function newestPost(app: Container) {
  const { items } = await app.read(accountContentRepositoryProvider).listPublishedPosts(technician, 1);
  return items[0] as PostModel;
}

const customerSteps: readonly Step[] = [
  {
    command: saveAddress,
    request: 'POST /customer/addresses',
    run: (app) => saveAddress(app, { body: { ...addressBody, doorplate: '顶楼' } }),
    times: async (app) => (await addresses(app)).filter(({ doorplate }) => doorplate === '顶楼').length,
  },
  {
    command: setDefaultAddress,
    request: 'PUT /customer/addresses/*/default',
    run: async (app) => setDefaultAddress(app, (await addresses(app))[2]?.id ?? ''),
    times: async (app) =>
      (await addresses(app)).filter(({ isDefault, label }) => isDefault && label === 'OTHER').length,
    mayRepeat: true,
  },
  {
    command: removeAddress,
    request: 'DELETE /customer/addresses/*',
    run: async (app) => removeAddress(app, (await addresses(app)).at(-1)?.id ?? ''),
    times: async (app) => 6 - (await addresses(app)).length,
  },
  {
    command: setAccountBlocked,
    request: 'PUT /account/blocked-accounts/*',
    run: (app) => setAccountBlocked(app, { accountId: technician, isBlocked: true }),
    times: async (app) =>
      Number((await app.refresh(accountBlockRelationshipProvider(technician))).blockedByMe),
    mayRepeat: true,
  },
  {
    command: setAccountBlocked,
    request: 'DELETE /account/blocked-accounts/*',
    run: (app) => setAccountBlocked(app, { accountId: technician, isBlocked: false }),
    times: async (app) =>
      Number(!(await app.refresh(accountBlockRelationshipProvider(technician))).blockedByMe),
    mayRepeat: true,
  },
  {
    command: setFollowing,
    request: 'PUT /account/profiles/*/follow',
    run: (app) => setFollowing(app, { accountId: technician, isFollowing: true }),
    times: async (app) => Number((await app.refresh(accountHomepageProvider(technician))).isFollowing),
    mayRepeat: true,
  },
  {
    command: setPostLiked,
    request: 'PUT /account/posts/*/like',
    run: async (app) => setPostLiked(app, { postId: (await newestPost(app)).id, isLiked: true }),
    times: async (app) => Number((await newestPost(app)).isLiked),
    mayRepeat: true,
  },
  {
    command: commentOnPost,
    request: 'POST /account/posts/*/comments',
    run: async (app) =>
      commentOnPost(app, { post: await newestPost(app), content: '路上小心', writtenAt: new Date() }),
    times: async (app) => (await newestPost(app)).ownPendingCommentCount,
  },
  {
    command: deletePostComment,
    request: 'DELETE /account/posts/*/comments/*',
    async run(app) {
      const post = await newestPost(app);
      const posts = app.read(accountContentRepositoryProvider);
      const [comment] = (await posts.listComments(post.id, { page: 1, pageSize: 1 })).items;
      if (comment) await deletePostComment(app, { post, comment });
    },
    times: async (app) => 1 - (await newestPost(app)).ownPendingCommentCount,
    mayRepeat: true,
  },
  {
    command: forgetViews,
    request: 'DELETE /customer/workers/view-history/*',
    run: (app) => forgetViews(app, 'nobody'),
    times: () => 1,
    mayRepeat: true,
  },
  {
    command: saveAccountProfile,
    request: 'PATCH /account/profile',
    run: (app) => saveAccountProfile(app, { displayName: '小林', gender: 'FEMALE', birthday: null }),
    times: async (app) =>
      Number((await app.refresh(accountProfileProvider)).displayNameChange?.proposedDisplayName === '小林'),
  },
  {
    command: bindContact,
    request: 'POST /account/email/bind',
    run: (app) => bind(app, 'email', 'lin@example.cn'),
    times: async (app) => Number((await app.refresh(accountBindingsProvider)).email === 'lin@example.cn'),
  },
  {
    command: bindContact,
    request: 'POST /account/phone/change',
    run: (app) => bind(app, 'newPhone', '13800000099'),
    times: async (app) => Number((await app.refresh(accountBindingsProvider)).phone === '13800000099'),
  },
];

/** Signs the person out, so they come last. */
const lastCustomerSteps: readonly Step[] = [
  {
    request: 'POST /account/password/change',
    async run(app) {
      await app.notifier(authProvider).sendPasswordChangeCode('PHONE');
      expect(await app.notifier(authProvider).changePassword('PHONE', smsCode, 'lavender-2')).toBe(true);
    },
    times: (app) => Number(app.read(authProvider).status === 'unauthenticated'),
  },
];

const applicant = accountIdOf(people[3]);
const ownProfile = (app: Container) => app.read(workerProfileRepositoryProvider);
const onboardingOf = (app: Container) => ownProfile(app).getOnboarding();
const papersOf = async (app: Container) => (await onboardingOf(app)).certification.documents;
const region = {
  provinceCode: '330000',
  provinceName: '浙江省',
  cityCode: '330100',
  cityName: '杭州市',
  districtCode: '330106',
  districtName: '西湖区',
};
const receivingForm = {
  values: {
    bankName: '宁波银行',
    cardNo: '6222 0212 3456',
    contactPhone: '13800000004',
    email: 'lu@example.cn',
  },
};
const application = { displayName: '小陆', yearsExperience: 3, introduction: '擅长肩颈' };

async function uploadPaper(app: Container, typeCode: string) {
  await files.write('paper.jpg', 'a photo');
  return uploadCertificationDocument(app, { typeCode, path: 'paper.jpg' });
}

/** From the first form to the video, in this order. */
const applicantSteps: readonly Step[] = [
  {
    command: saveApplicationDraft,
    request: 'PATCH /worker/profile/application-draft',
    run: (app) => saveApplicationDraft(app, application),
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
    run: (app) => saveReceivingDraft(app, { bankName: '杭州银行' }),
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
      await saveReceivingDetails(app, { ...receivingForm, region, depositBankRegion: undefined });
    },
    times: async (app) =>
      Number((await ownProfile(app).getReceivingDetails()).details.bankName === '宁波银行'),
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

async function bind(app: Container, kind: 'email' | 'newPhone', target: string) {
  const binding = notifier('binding', () => new VerificationBindingController(kind));
  const leave = app.listen(binding, () => {});
  const controller = app.notifier(binding);
  if (kind === 'newPhone') {
    await controller.send('');
    await controller.submit('', smsCode);
  }
  await controller.send(target);
  expect(await controller.submit(target, smsCode)).toBe('bound');
  leave();
}

let world: World;
let app: Container;

describe.each([
  { person: people[0], steps: [...customerSteps, ...lastCustomerSteps] },
  { person: people[3], steps: applicantSteps },
])('$person.name', ({ person, steps }) => {
  beforeAll(async () => {
    world = await openWorld();
    world.demo.control.takeOver();
    const site = 'https://pay.test';
    const alipay = { paymentOrigin: site, webOrigin: site, appHost: '', appPackage: '' };
    app = new Container(bindingsFor({ environment: 'test', apiBaseUrl: world.apiBase, alipay }));
    app.listen(authProvider, () => {}, true);
    await vi.waitFor(() => expect(app.read(authProvider).status).toBe('unauthenticated'));
    await app.notifier(authProvider).loginWithPassword(person.phone, demoPassword);
  });
  afterAll(async () => {
    await app.notifier(authProvider).logout();
    app.dispose();
    await world.demo.close();
  });

  test.each(steps)('$request: the answer gets lost', async ({ request, run, times, mayRepeat }) => {
    const { control } = world.demo;
    const before = control.requests(request).length;
    control.disturb(request, { lose: 'answer' });
    await run(app, world);
    expect(await times(app, world)).toBe(1);
    expect(control.requests(request).length - before).toBe(mayRepeat ? 2 : 1);
  });
});
