/*
 * Runs the inviter form's controller in a real container against a faked repository. The setup
 * loads a binding that says `canBind`, since the form checks no code without one. From there the
 * tests go through `preview`, `cancel` and `confirm`, and look at the returned value, the form's
 * state and the calls that reached the fakes. How often `binding` was called shows whether a step
 * had the binding loaded anew.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { ApiConnectionException, ApiException } from '#api/client/errors.ts';
import type { CustomerInvitationApi } from '#api/customer-invitation-api.ts';
import type { SignedIn } from '#api/deferred-endpoint.ts';
import { customerInvitationRepositoryProvider } from '#api/endpoints.ts';
import { Container, override } from '#runtime/providers/index.ts';
import { inviterBindingProvider } from './customer-invitation.ts';
import { inviterFormProvider } from './inviter-form-controller.ts';

const code = 'ABCD2345';
const binding = vi.fn<SignedIn<CustomerInvitationApi>['binding']>();
const previewInviter = vi.fn<SignedIn<CustomerInvitationApi>['previewInviter']>();
const bindInviter = vi.fn<SignedIn<CustomerInvitationApi>['bindInviter']>();
let container: Container;

beforeEach(async () => {
  binding.mockReset().mockResolvedValue({ eligibility: 'canBind' });
  previewInviter.mockReset().mockResolvedValue({ status: 'CAN_BIND', displayName: '林晓棠' });
  bindInviter.mockReset().mockResolvedValue('BOUND');
  // Three methods are faked, hence the cast. Code under test that calls another method of the
  // repository fails here until that is faked too.
  container = new Container([
    override(customerInvitationRepositoryProvider, {
      binding,
      previewInviter,
      bindInviter,
    } as unknown as SignedIn<CustomerInvitationApi>),
  ]);
  container.listen(inviterBindingProvider, () => {});
  container.listen(inviterFormProvider, () => {});
  // The first load has to be over: `preview` returns without asking while the binding is loading.
  // It also counts as the first call of `binding` in the tests below.
  await container.outcome(inviterBindingProvider);
});
const form = () => container.notifier(inviterFormProvider);

test('only the code that was checked and confirmed is bound, and once', async () => {
  // Nothing was checked yet, so the phase is `idle` and `confirm` stops before it sends anything.
  expect(await form().confirm(code)).toBe(false);
  await form().preview(code);
  // Cancelling goes back to `idle`. The controller still holds the checked code, so it is the
  // phase that refuses the next `confirm`.
  form().cancel();
  expect(await form().confirm(code)).toBe(false);
  expect(bindInviter).not.toHaveBeenCalled();

  expect(await form().preview(code)).toMatchObject({ displayName: '林晓棠' });
  // The first call sets the phase to `submit` before it waits for anything, so the second one
  // finds it changed and returns false.
  expect(await Promise.all([form().confirm(code), form().confirm(code)])).toEqual([true, false]);
  expect(bindInviter).toHaveBeenCalledOnce();
  // One load from the setup and one because a successful binding renews the provider.
  await vi.waitFor(() => expect(binding).toHaveBeenCalledTimes(2));
});

test.each([
  { status: 'INVALID_CODE', message: '邀请码无效，请检查后重试', isAboutAccount: false },
  { status: 'BOUND', message: '当前账号无法绑定邀请人', isAboutAccount: false },
  { status: 'toString', message: '当前账号无法绑定邀请人', isAboutAccount: false },
  { status: 'HAS_ORDERS', message: '您已有下单记录，无法绑定邀请人。', isAboutAccount: true },
])('the backend answers a check with $status', async ({ status, message, isAboutAccount }) => {
  // `BOUND` is no valid answer to a check and gets the general text. So does `toString`, a name
  // that plain objects inherit: it must not turn up as a message.
  previewInviter.mockResolvedValue({ status });
  expect(await form().preview(code)).toBeUndefined();
  expect(form().state).toEqual({ phase: 'idle', message, showToast: isAboutAccount });
  await container.outcome(inviterBindingProvider);
  // `HAS_ORDERS` is about the account, so the binding is loaded a second time. The other answers
  // leave it at the one load of the setup.
  expect(binding).toHaveBeenCalledTimes(isAboutAccount ? 2 : 1);
});

test('a code that is refused after its check leaves the form as it is', async () => {
  await form().preview(code);
  bindInviter.mockResolvedValue('INVITER_UNAVAILABLE');
  expect(await form().confirm(code)).toBe(false);
  expect(form().state).toMatchObject({ phase: 'idle', message: '该邀请人暂不可用，请检查邀请码' });
  expect(container.read(inviterBindingProvider).loading).toBe(false);
  expect(binding).toHaveBeenCalledOnce();
});

test('an unclear outcome is looked up, never guessed', async () => {
  await form().preview(code);
  bindInviter.mockRejectedValue(new ApiConnectionException());
  // The lookup that follows the failed sending fails as well, so the outcome stays unclear. The
  // load after that one learns that the customer is bound.
  binding
    .mockRejectedValueOnce(new ApiConnectionException())
    .mockResolvedValue({ eligibility: 'alreadyBound' });
  expect(await form().confirm(code)).toBe(false);
  expect(form().state).toMatchObject({
    message: '暂未确认绑定结果，请重新加载查看绑定状态',
    showToast: true,
  });
  expect(await container.outcome(inviterBindingProvider)).toEqual({ eligibility: 'alreadyBound' });
  // Nobody is asked about a second inviter.
  expect(await form().preview(code)).toBeUndefined();
  // The one call is from the start of the test. The second `preview` ended at the binding, which
  // no longer says `canBind`.
  expect(previewInviter).toHaveBeenCalledOnce();
});

test('a check that fails can be tried again', async () => {
  // Fails once, then the answer from the setup applies again, so the last check succeeds.
  previewInviter.mockRejectedValueOnce(
    new ApiException(429, { code: 'SLOW_DOWN', message: '请稍后再试', requestId: '' }),
  );
  await form().preview(code);
  expect(form().state.message).toBe('请稍后再试');
  form().clearError();
  expect(form().state.message).toBeUndefined();
  expect(await form().preview(code)).toBeDefined();
});
