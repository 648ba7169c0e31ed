import type { AccountProfileApi } from '#api/account-profile-api.ts';
import { ApiException } from '#api/client/errors.ts';
import type { SignedIn } from '#api/deferred-endpoint.ts';
import { accountProfileRepositoryProvider } from '#api/endpoints.ts';
import { errorText } from '#core/errors/error-text.ts';
import { isChineseMainlandMobileNumber } from '#core/input/number-rules.ts';
import { countDown } from '#runtime/async/count-down.ts';
import { command, DroppedRun, Notifier } from '#runtime/providers/index.ts';
import { accountBindingsProvider } from './account-bindings.ts';
import { accountProfileProvider } from './account-profile.ts';
import { workerProfileProvider } from './worker-profile-controller.ts';

/** What is bound. `newPhone` replaces a number. */
export type BindingKind = 'email' | 'firstPhone' | 'newPhone';

/** `verifiedCurrent`: the old phone number is proven, and the new one comes next. */
export type BindingResult = 'verifiedCurrent' | 'bound';

export interface VerificationBindingState {
  readonly busy: boolean;
  /** Until another code may be asked for. */
  readonly seconds: number;
  /** Where the last code went. */
  readonly sentTo?: string;
  /** Proves the old phone number for a while. */
  readonly ticket?: string;
  readonly error?: string;
}

/** What the next code is for. */
type Step =
  | { readonly kind: 'email' }
  | { readonly kind: 'firstPhone' }
  | { readonly kind: 'currentPhone' }
  | { readonly kind: 'newPhone'; readonly ticket: string };

const start: VerificationBindingState = { busy: false, seconds: 0 };

export const isValidBindingEmail = (email: string) =>
  email.length <= 254 && /^[^\s@]+@[^\s@]+\.[^\s@]+$/.test(email);

/**
 * Binds a phone number or an e-mail address by a code that is sent there. Another phone number takes two codes: one
 * proves the old number, which gives a ticket, and one the new number.
 */
export class VerificationBindingController extends Notifier<VerificationBindingState> {
  readonly #kind: BindingKind;
  #stopCounting = () => {};

  constructor(kind: BindingKind) {
    super();
    this.#kind = kind;
  }

  override build() {
    this.ref.onDispose(() => this.#stopCounting());
    return start;
  }

  /** Returns whether a code is on its way. A failed request is also thrown, for whoever has left the page. */
  async send(target: string): Promise<boolean> {
    if (this.state.busy || this.state.seconds > 0) return false;
    const step = this.#step;
    const error = targetError(step, target);
    if (error) {
      this.update({ error });
      return false;
    }
    const resendAfter = await this.#run((repository) => sendCode(repository, step, target));
    if (resendAfter === undefined) return false;
    this.update({ sentTo: target });
    this.#waitBeforeNextCode(resendAfter);
    return true;
  }

  /** Returns nothing if nothing was sent. A failed request is thrown, too. */
  async submit(target: string, code: string): Promise<BindingResult | undefined> {
    if (this.state.busy) return undefined;
    const { ref } = this;
    const step = this.#step;
    if (step.kind === 'email' && this.state.sentTo !== target) {
      this.update({ error: '请先获取该邮箱的验证码' });
      return undefined;
    }
    if (step.kind === 'currentPhone') {
      const ticket = await this.#run((repository) => repository.verifyCurrentPhone(code));
      if (ticket === undefined) return undefined;
      this.#waitBeforeNextCode(0);
      this.update({ ticket });
      return 'verifiedCurrent';
    }
    return this.#run<BindingResult>(async () => {
      await bindContact(ref, { step, target, code });
      return 'bound';
    });
  }

  clearError() {
    if (this.state.error) this.update({ error: undefined });
  }

  get #step(): Step {
    const { state } = this;
    const kind = this.#kind;
    if (kind !== 'newPhone') return { kind };
    return state.ticket ? { kind, ticket: state.ticket } : { kind: 'currentPhone' };
  }

  /** The state says why it failed. Returns nothing when the page was closed meanwhile. */
  async #run<T>(request: (repository: SignedIn<AccountProfileApi>) => Promise<T>): Promise<T | undefined> {
    const { ref } = this;
    this.update({ busy: true, error: undefined });
    try {
      const result = await request(ref.read(accountProfileRepositoryProvider));
      return ref.alive ? result : undefined;
    } catch (error) {
      if (error instanceof ApiException && error.error.code === 'PHONE_CHANGE_TICKET_EXPIRED') {
        this.#stopCounting();
        this.state = start;
      }
      if (!(error instanceof DroppedRun)) this.update({ error: errorText(error) });
      throw error;
    } finally {
      this.update({ busy: false });
    }
  }

  #waitBeforeNextCode(seconds: number) {
    this.#stopCounting();
    this.update({ seconds });
    if (seconds > 0) this.#stopCounting = countDown(seconds, (seconds) => this.update({ seconds }));
  }
}

function targetError({ kind }: Step, target: string) {
  switch (kind) {
    case 'email':
      return isValidBindingEmail(target) ? undefined : '请输入有效的邮箱地址';
    case 'currentPhone':
      return undefined;
    default:
      return isChineseMainlandMobileNumber(target) ? undefined : '请输入正确的中国大陆手机号';
  }
}

/** Returns the seconds until another code may be asked for. */
function sendCode(repository: SignedIn<AccountProfileApi>, step: Step, target: string) {
  switch (step.kind) {
    case 'email':
      return repository.sendEmailCode(target);
    case 'firstPhone':
      return repository.sendBindingPhoneCode(target);
    case 'currentPhone':
      return repository.sendCurrentPhoneCode();
    case 'newPhone':
      return repository.sendChangedPhoneCode(step.ticket, target);
  }
}

interface ContactBinding {
  readonly step: Exclude<Step, { kind: 'currentPhone' }>;
  readonly target: string;
  readonly code: string;
}

/** Also said of the old number's proof. */
export const phoneMayBeUnbound = '手机号可能未绑定，请返回查看';

export const bindContact = command('bindContact', {
  // Another code is for the same number or address.
  wish: ({ step, target }: ContactBinding) => [step.kind, target],
  send: (ref, binding: ContactBinding) => bind(ref.read(accountProfileRepositoryProvider), binding),
  async find(ref, { step, target }) {
    const { email, phone } = await ref.read(accountProfileRepositoryProvider).getBindings();
    return isShownAs((step.kind === 'email' ? email : phone) ?? '', target);
  },
  tellsElsewhere: ({ step }) => (step.kind === 'email' ? '邮箱可能未绑定，请返回查看' : phoneMayBeUnbound),
  async renew(ref, { step }) {
    ref.invalidate(accountBindingsProvider);
    if (step.kind === 'email') return;
    ref.invalidate(accountProfileProvider);
    ref.invalidate(workerProfileProvider);
  },
});

/** The backend may hide the middle of a number or an address. */
function isShownAs(shown: string, target: string) {
  const [start = '', ...hidden] = shown.split(/\*+/);
  const end = hidden.at(-1);
  return end === undefined ? shown === target : target.startsWith(start) && target.endsWith(end);
}

function bind(repository: SignedIn<AccountProfileApi>, { step, target, code }: ContactBinding) {
  switch (step.kind) {
    case 'email':
      return repository.bindEmail(target, code);
    case 'firstPhone':
      return repository.bindPhone(target, code);
    case 'newPhone':
      return repository.changePhone(step.ticket, target, code);
  }
}
