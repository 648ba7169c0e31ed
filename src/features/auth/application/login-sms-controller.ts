import type { SendCodeResult } from '#api/auth-models.ts';
import { countDown } from '#runtime/async/count-down.ts';
import { Notifier, notifier } from '#runtime/providers/index.ts';
import { authProvider } from './auth-controller.ts';

/** Sends the code to sign in with. The state counts the seconds down until another one may be sent. */
export class LoginSmsController extends Notifier<number> {
  #stopCounting = () => {};

  override build() {
    this.ref.onDispose(() => this.#stopCounting());
    return 0;
  }

  /** Returns `undefined` when no code was sent; a failure is the `error` of `authProvider`. */
  async sendCode(phone: string): Promise<SendCodeResult | undefined> {
    if (this.state > 0) return undefined;
    const { ref } = this;
    const result = await ref.notifier(authProvider).sendCode(phone);
    if (!result || !ref.alive) return undefined;
    this.resumeCountdown(result.resendAfter);
    return result;
  }

  /** Starts the countdown; one that runs longer goes on. */
  resumeCountdown(seconds: number) {
    if (this.state >= seconds) return;
    this.#stopCounting();
    this.state = seconds;
    this.#stopCounting = countDown(seconds, (secondsLeft) => {
      this.state = secondsLeft;
    });
  }
}

export const loginSmsProvider = notifier('loginSms', () => new LoginSmsController());
