import type { PasswordChangeChannel } from '#api/auth-api.ts';
import { StateError } from '#core/errors/state-error.ts';
import { type AuthController, type AuthError, authProvider } from '#features/auth/providers.ts';
import { countDown } from '#runtime/async/count-down.ts';
import { Notifier } from '#runtime/providers/index.ts';

export interface ChangePasswordState {
  /** Where the code goes. */
  readonly channel: PasswordChangeChannel;
  /** What runs. */
  readonly action?: 'send' | 'submit';
  /** Until another code may be asked for. */
  readonly seconds: number;
  readonly error?: AuthError;
}

const codeErrors = ['EMAIL_CODE_INVALID', 'OTP_INVALID', 'OTP_EXPIRED', 'OTP_ATTEMPTS_EXCEEDED'];

/** Whether the error is about the code that was typed, and not about anything else. */
export const isCodeError = ({ error }: ChangePasswordState) => error && codeErrors.includes(error.code);

/** Sets a new password, for whoever gets the code that is sent to the account's phone or e-mail address. */
export class ChangePasswordController extends Notifier<ChangePasswordState> {
  readonly #firstChannel: PasswordChangeChannel;
  #stopCounting = () => {};

  constructor(firstChannel: PasswordChangeChannel) {
    super();
    this.#firstChannel = firstChannel;
  }

  override build(): ChangePasswordState {
    this.ref.onDispose(() => this.#stopCounting());
    return { channel: this.#firstChannel, seconds: 0 };
  }

  /** Returns whether a code is on its way. A failed request is thrown, and shows in the state. */
  async send(): Promise<boolean> {
    if (this.#isBusy || this.state.seconds > 0) return false;
    const { ref } = this;
    const sent = await this.#run('send', (auth) => auth.sendPasswordChangeCode(this.state.channel));
    if (!sent || !ref.alive) return false;
    const { resendAfter } = sent;
    this.update({ seconds: resendAfter });
    if (resendAfter > 0) this.#stopCounting = countDown(resendAfter, (seconds) => this.update({ seconds }));
    return true;
  }

  /** Returns whether the password is changed: then nobody is signed in any more. Fails as `send` does. */
  async submit(code: string, newPassword: string): Promise<boolean> {
    if (this.#isBusy) return false;
    const { channel } = this.state;
    return this.#run('submit', (auth) => auth.changePassword(channel, code, newPassword));
  }

  /** Returns whether that is another one than before. */
  selectChannel(channel: PasswordChangeChannel): boolean {
    if (this.#isBusy || channel === this.state.channel) return false;
    this.#stopCounting();
    this.state = { channel, seconds: 0 };
    return true;
  }

  clearCodeError() {
    if (isCodeError(this.state)) this.update({ error: undefined });
  }

  get #isBusy() {
    return this.state.action !== undefined || this.ref.read(authProvider).isBusy;
  }

  async #run<T>(action: 'send' | 'submit', request: (auth: AuthController) => Promise<T>): Promise<T> {
    const { ref } = this;
    const auth = ref.notifier(authProvider);
    this.update({ action, error: undefined });
    const result = await request(auth);
    const error = auth.takeError();
    if (ref.alive) this.update({ action: undefined, error });
    if (!result && error) throw new StateError(error.message);
    return result;
  }
}

/** What is wrong with a new password. */
export function newPasswordError(password: string): string | undefined {
  if (password.length < 8 || password.length > 64) return '密码长度应为 8 至 64 位';
  if (!/[A-Za-z]/.test(password) || !/\d/.test(password)) return '密码需同时包含字母和数字';
  return /\s/.test(password) ? '密码不能包含空格' : undefined;
}
