import { ApiException } from '#api/client/errors.ts';
import type { InviterBindingPreview } from '#api/customer-invitation-models.ts';
import { customerInvitationRepositoryProvider } from '#api/endpoints.ts';
import { errorText } from '#core/errors/error-text.ts';
import { CodedError } from '#core/errors/readable-error.ts';
import { lookupTable } from '#runtime/lookup-table.ts';
import { command, Notifier, notifier } from '#runtime/providers/index.ts';
import { inviterBindingProvider } from './customer-invitation.ts';

/** A code is checked, then the person confirms whose it is, then it is bound. */
export type BindingPhase = 'idle' | 'preview' | 'confirm' | 'submit';

export interface InviterFormState {
  readonly phase: BindingPhase;
  /** Why it failed. */
  readonly message?: string | undefined;
  /** The message is about more than this code: the form may be gone before anybody has read it there. */
  readonly showToast?: boolean;
}

const idle: InviterFormState = { phase: 'idle' };

const refusals = lookupTable({
  ALREADY_BOUND: '你已绑定邀请人，不能重复绑定或更换',
  HAS_ORDERS: '您已有下单记录，无法绑定邀请人。',
  INVALID_CODE: '邀请码无效，请检查后重试',
  SELF_INVITATION: '不能绑定自己的邀请码',
  INVITER_UNAVAILABLE: '该邀请人暂不可用，请检查邀请码',
  CYCLE_DETECTED: '该邀请码无法绑定，请使用其他邀请码',
  CHAIN_TOO_DEEP: '该邀请码无法绑定，请使用其他邀请码',
});
const refusalOf = (status: string) => refusals[status] ?? '当前账号无法绑定邀请人';

/** These are about the account and not about the code: the page showed an outdated binding. */
const accountRefusals = ['ALREADY_BOUND', 'HAS_ORDERS', 'NOT_ELIGIBLE'];

const unclear = '暂未确认绑定结果，请重新加载查看绑定状态';

/** Fails with a `CodedError` for what is refused. Before, the code was checked: nobody was bound yet. */
export const bindInviter = command('bindInviter', {
  async send(ref, code: string) {
    const status = await ref.read(customerInvitationRepositoryProvider).bindInviter(code);
    // It says nothing of an effect, so nothing is loaded anew: whoever used a wrong code can still type another.
    if (status !== 'BOUND') throw new CodedError(status, refusalOf(status));
  },
  async find(ref) {
    const { eligibility } = await ref.read(customerInvitationRepositoryProvider).binding();
    return eligibility === 'alreadyBound';
  },
  renew: (ref) => ref.invalidate(inviterBindingProvider),
  tellsElsewhere: '邀请人可能未绑定，请返回查看',
  overtaken: '已绑定邀请人，这次填写的邀请码未提交',
  unclear,
});

/** Binds the customer to whoever invited them: once, and for good. */
export class InviterFormController extends Notifier<InviterFormState> {
  /** The code that waits for the person's confirmation. */
  #checkedCode?: string;

  override build() {
    return idle;
  }

  /** Returns whose code it is, if the customer can be bound to them. */
  async preview(code: string): Promise<InviterBindingPreview | undefined> {
    const { ref } = this;
    const binding = ref.read(inviterBindingProvider);
    if (this.state.phase !== 'idle' || binding.loading || binding.value?.eligibility !== 'canBind') return;
    this.state = { phase: 'preview' };
    try {
      const preview = await ref.read(customerInvitationRepositoryProvider).previewInviter(code);
      if (!ref.alive) return;
      if (preview.status !== 'CAN_BIND') return this.#reject(preview.status);
      this.#checkedCode = code;
      this.state = { phase: 'confirm' };
      return preview;
    } catch (error) {
      if (ref.alive) this.#fail(errorText(error, '无法查询邀请人，请检查网络后重试', [ApiException]));
    }
  }

  /** Binds the code that was checked. True when that is done. Fails only if the customer has left the page meanwhile. */
  async confirm(code: string): Promise<boolean> {
    const { ref } = this;
    if (this.state.phase !== 'confirm' || code !== this.#checkedCode) return false;
    this.state = { phase: 'submit' };
    try {
      await bindInviter(ref, code);
      this.state = idle;
      return true;
    } catch (error) {
      if (!ref.alive) throw error;
      if (error instanceof CodedError) this.#reject(error.code);
      else this.#fail(errorText(error, unclear, [ApiException]), true);
      return false;
    }
  }

  /** The person didn't confirm. */
  cancel() {
    if (this.state.phase === 'confirm') this.state = idle;
  }

  /** To be called when the code is edited. */
  clearError() {
    if (this.state.phase === 'idle') this.state = idle;
  }

  #reject(status: string): undefined {
    const showToast = accountRefusals.includes(status);
    if (showToast) this.ref.invalidate(inviterBindingProvider);
    this.#fail(refusalOf(status), showToast);
  }

  #fail(message: string, showToast = false) {
    this.state = { phase: 'idle', message, showToast };
  }
}

export const inviterFormProvider = notifier('inviterForm', () => new InviterFormController());
