import { ApiException } from '#api/client/errors.ts';
import { accountProfileRepositoryProvider } from '#api/endpoints.ts';
import { lazyPage, type Navigator, useRoute } from '#runtime/navigation/index.ts';
import { useProviders } from '#runtime/providers/index.ts';
import { useAttempt } from '#shared/ui/buttons/use-attempt.ts';
import { showCorvaneConfirmDialog } from '#shared/ui/dialogs/show-corvane-confirm-dialog.tsx';
import { CorvaneToast } from '#shared/ui/toast/corvane-toast.ts';

const bindPhonePage = lazyPage(() => import('./bind-phone-page.tsx').then((module) => module.BindPhonePage));

/** Where a phone number is bound, or replaced. */
export const openPhoneBinding = (navigator: Navigator) =>
  navigator.push(bindPhonePage(), { name: 'bindPhone' });

const phoneRequiredCodes = ['VERIFIED_PHONE_REQUIRED', 'ACCOUNT_BINDING_PHONE_REQUIRED'];

const isPhoneBindingRequired = (error: unknown) =>
  error instanceof ApiException && phoneRequiredCodes.includes(error.error.code);

/**
 * Stands before what only people with a verified phone number may do: comment, post, review an order.
 *
 * ```ts
 * const phoneGate = usePhoneBindingGate();
 * if (await phoneGate.ensurePhoneBoundForAction()) openComposer();
 * // or, once the backend has refused:
 * if (!(await phoneGate.handlePhoneBindingRequired(error))) CorvaneToast.error(errorText(error));
 * ```
 */
export function usePhoneBindingGate() {
  const route = useRoute();
  const providers = useProviders();
  const check = useAttempt(() => CorvaneToast.error('暂时无法确认手机号绑定状态，请稍后重试'));

  /** True if the person went to the page on which a number is bound, and has come back. */
  async function offerBinding() {
    const agreed = await showCorvaneConfirmDialog(route, '去绑定', '请先绑定手机号', {
      message: '此操作需要绑定并验证手机号，绑定后可返回继续操作。',
      cancelLabel: '暂不绑定',
    });
    if (agreed) await openPhoneBinding(route);
    return agreed;
  }

  async function hasPhone() {
    const { phone } = await providers.read(accountProfileRepositoryProvider).getBindings();
    return Boolean(phone?.trim());
  }

  return {
    /** Whether a failure was about the phone number: then the person was asked to bind one, and needs no other message. */
    async handlePhoneBindingRequired(error: unknown): Promise<boolean> {
      if (!isPhoneBindingRequired(error)) return false;
      await offerBinding();
      return true;
    },

    /** Whether the action may begin. Asks the backend each time; a failure shows as a toast. */
    async ensurePhoneBoundForAction(): Promise<boolean> {
      let isBound = false;
      await check(async () => {
        isBound = (await hasPhone()) || ((await offerBinding()) && (await hasPhone()));
      });
      return isBound;
    },
  };
}
