import { expect } from 'vitest';
import type { PostModel } from '#api/social-content-models.ts';
import { accountIdOf, people, smsCode } from '#demo/people.ts';
import { accountBlockRelationshipProvider, setAccountBlocked } from '#features/account-blocks/providers.ts';
import {
  customerAddressesProvider,
  removeAddress,
  saveAddress,
  setDefaultAddress,
} from '#features/address/application/customer-addresses.ts';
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
import { beginConversation } from '#features/messages/application/conversations-controller.ts';
import { accountBindingsProvider } from '#features/profile/application/account-bindings.ts';
import {
  accountProfileProvider,
  saveAccountProfile,
  uploadAvatar,
} from '#features/profile/application/account-profile.ts';
import { bindProvenAccount } from '#features/profile/application/social-binding.ts';
import {
  bindContact,
  VerificationBindingController,
} from '#features/profile/application/verification-binding-controller.ts';
import { forgetViews } from '#features/worker-relations/application/worker-relations.ts';
import { files } from '#platform/files/index.ts';
import { notifier, type Providers } from '#runtime/providers/index.ts';
import type { Step } from './step.ts';

const addresses = (app: Providers) => app.refresh(customerAddressesProvider);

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

async function newestPost(app: Providers) {
  const { items } = await app.read(accountContentRepositoryProvider).listPublishedPosts(technician, 1);
  return items[0] as PostModel;
}

async function removeComment(app: Providers) {
  const post = await newestPost(app);
  const posts = app.read(accountContentRepositoryProvider);
  const [comment] = (await posts.listComments(post.id, { page: 1, pageSize: 1 })).items;
  if (comment) await deletePostComment(app, { post, comment });
}

export const customerSteps: readonly Step[] = [
  {
    command: saveAddress,
    request: 'POST /customer/addresses',
    run: (app) => saveAddress(app, { body: { ...addressBody, doorplate: '顶楼' } }),
    times: async (app) => (await addresses(app)).filter(({ doorplate }) => doorplate === '顶楼').length,
    undo: async (app) => removeAddress(app, (await addresses(app)).at(-1)?.id ?? ''),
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
    run: async (app) => commentOnPost(app, { post: await newestPost(app), content: '路上小心' }),
    times: async (app) => (await newestPost(app)).ownPendingCommentCount,
    undo: removeComment,
  },
  {
    command: deletePostComment,
    request: 'DELETE /account/posts/*/comments/*',
    run: removeComment,
    times: async (app) => 1 - (await newestPost(app)).ownPendingCommentCount,
    mayRepeat: true,
  },
  {
    command: beginConversation,
    request: 'POST /account/conversations/direct',
    run: (app) => beginConversation(app, technician),
    // Two people have one conversation, however often it is asked for.
    times: () => 1,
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
    command: uploadAvatar,
    request: 'POST /account/profile/avatar',
    async run(app) {
      await files.write('me.jpg', 'a photo');
      await uploadAvatar(app, 'me.jpg');
    },
    times: async (app) =>
      Number((await app.refresh(accountProfileProvider)).avatarChange?.status === 'PENDING'),
  },
  {
    command: bindProvenAccount,
    request: 'POST /account/bindings/*',
    run: (app) => bindProvenAccount(app, { provider: 'wechat', proof: { code: 'lin' } }),
    times: async (app) => Number((await app.refresh(accountBindingsProvider)).wechat.bound),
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
export const lastCustomerSteps: readonly Step[] = [
  {
    request: 'POST /account/password/change',
    async run(app) {
      await app.notifier(authProvider).sendPasswordChangeCode('PHONE');
      expect(await app.notifier(authProvider).changePassword('PHONE', smsCode, 'lavender-2')).toBe(true);
    },
    times: (app) => Number(app.read(authProvider).status === 'unauthenticated'),
  },
];

async function bind(app: Providers, kind: 'email' | 'newPhone', target: string) {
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
