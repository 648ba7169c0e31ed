import { afterEach, beforeEach, expect, test } from 'vitest';
import { AccountBlocksApi } from '#api/account-blocks-api.ts';
import { AccountProfileApi } from '#api/account-profile-api.ts';
import { AuthApi } from '#api/auth-api.ts';
import { CustomerInvitationApi } from '#api/customer-invitation-api.ts';
import { CustomerWorkersApi } from '#api/customer-workers-api.ts';
import { SocialContentApi } from '#api/social-content-api.ts';
import { WorkerOrdersApi } from '#api/worker-orders-api.ts';
import { accountIdOf, people, smsCode } from '../people.ts';
import { openWorld, type World } from '../testing/open-world.ts';
import { accountProfile } from './account-profile.ts';
import { invitations } from './invitations.ts';
import { orderStories } from './order-stories.ts';

const [customer, guest, technician, newcomer] = people;
const refusedWith = (code: string) => ({ error: { code } });

let world: World;
beforeEach(async () => {
  world = await openWorld();
});
afterEach(() => world.demo.close());

test('a phone number changes in two steps, and the old one is free again', async () => {
  const api = world.endpoint(AccountProfileApi);
  const token = await world.signIn(newcomer);
  await api.sendCurrentPhoneCode(token);
  const late = await api.verifyCurrentPhone(token, smsCode);
  world.demo.control.passTime(11 * 60_000);
  const phone = '13900000000';
  await expect(api.sendChangedPhoneCode(token, late, phone)).rejects.toMatchObject(
    refusedWith('PHONE_CHANGE_TICKET_EXPIRED'),
  );
  await api.sendCurrentPhoneCode(token);
  const ticket = await api.verifyCurrentPhone(token, smsCode);
  await expect(api.sendChangedPhoneCode(token, ticket, customer.phone)).rejects.toThrow('已绑定其他账号');
  await api.sendChangedPhoneCode(token, ticket, phone);
  await api.changePhone(token, ticket, phone, smsCode);
  const { id } = await api.getProfile(await world.signIn({ phone }));
  expect(id).toBe(accountIdOf(newcomer));

  const auth = world.endpoint(AuthApi);
  await auth.sendPhoneCode(newcomer.phone);
  const stranger = await auth.loginWithPhone(newcomer.phone, smsCode, { deviceId: 'test' });
  expect(stranger.account.id).not.toBe(id);
});

test('a new name shows once it is approved', async () => {
  const api = world.endpoint(AccountProfileApi);
  const token = await world.signIn(customer);
  const wish = { displayName: '晓棠', gender: 'FEMALE', birthday: '1995-04-01' };
  expect(await api.updateProfile(token, wish)).toMatchObject({
    displayName: customer.name,
    birthday: wish.birthday,
    displayNameChange: { status: 'PENDING', proposedDisplayName: '晓棠' },
  });
  world.demo.use(accountProfile).actions.approve(accountIdOf(customer));
  expect((await api.getProfile(token)).displayName).toBe('晓棠');
});

test('an inviter is bound once, by a good code, before the first order', async () => {
  const api = world.endpoint(CustomerInvitationApi);
  const { codeOf } = world.demo.use(invitations).actions;
  const code = codeOf(accountIdOf(customer)) ?? '';
  expect(code).toMatch(/^[A-Z2-9]{8}$/);
  expect((await api.previewInviter(await world.signIn(customer), code)).status).toBe('HAS_ORDERS');
  expect((await api.previewInviter(await world.signIn(guest), code)).status).toBe('ALREADY_BOUND');
  const token = await world.signIn(newcomer);
  const own = codeOf(accountIdOf(newcomer)) ?? '';
  expect((await api.previewInviter(token, own)).status).toBe('SELF_INVITATION');
  expect(await api.bindInviter(token, 'WRONG234')).toBe('INVALID_CODE');
  expect(await api.bindInviter(token, code)).toBe('BOUND');
  expect(await api.binding(token)).toMatchObject({ eligibility: 'alreadyBound', displayName: customer.name });
});

test('whoever is blocked is offered no more and can’t be followed, and an open order keeps an account alive', async () => {
  const token = await world.signIn(customer);
  const blocks = world.endpoint(AccountBlocksApi);
  const social = world.endpoint(SocialContentApi);
  await blocks.block(token, accountIdOf(technician));
  expect(await blocks.list(token)).toMatchObject({ items: [{ displayName: technician.name }] });
  await expect(social.setFollowing(token, accountIdOf(technician), true)).rejects.toMatchObject(
    refusedWith('ACCOUNT_INTERACTION_BLOCKED'),
  );
  const offered = async () => {
    const { items } = await world
      .endpoint(CustomerWorkersApi)
      .listNearby(token, { page: 1, sort: 'RECOMMENDED', keyword: technician.name });
    return items.map(({ accountId }) => accountId);
  };
  expect(await offered()).not.toContain(accountIdOf(technician));
  await blocks.unblock(token, accountIdOf(technician));
  expect(await offered()).toContain(accountIdOf(technician));
  expect((await social.setFollowing(token, accountIdOf(technician), true)).following).toBe(true);
  const { eligible, blockers } = await world.endpoint(AuthApi).accountCancellationEligibility(token);
  expect([eligible, blockers.length]).toEqual([false, 2]);
});

test('the workbench counts what waits and what today brings', async () => {
  const api = world.endpoint(WorkerOrdersApi);
  const token = await world.signIn(technician);
  const before = await api.getWorkbenchSummary(token);
  world.demo.use(orderStories).actions.create({ service: 'head', until: 'pay' });
  const { pendingOrderCount } = await api.getWorkbenchSummary(token);
  expect(pendingOrderCount).toBe(before.pendingOrderCount + 1);
  expect(before.todayEstimatedIncomeCents).toBeGreaterThan(0);
});
