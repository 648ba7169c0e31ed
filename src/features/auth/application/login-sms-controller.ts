import type { SendCodeResult } from '#api/auth-models.ts';
import { Notifier, notifier } from '#runtime/providers/index.ts';
import { authProvider } from './auth-controller.ts';

/** Sends the code to sign in with. The state counts the seconds down until another one may be sent. */
export class LoginSmsController extends Notifier<number> {
  private timer?: ReturnType<typeof setInterval>;

  override build() {
    this.ref.onDispose(() => clearInterval(this.timer));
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
    clearInterval(this.timer);
    this.state = seconds;
    // Timers don't run while the person reads the message in another app, so the rest is read from the clock.
    const end = performance.now() + seconds * 1000;
    this.timer = setInterval(() => {
      this.state = Math.max(0, Math.round((end - performance.now()) / 1000));
      if (this.state === 0) clearInterval(this.timer);
    }, 1000);
  }
}

export const loginSmsProvider = notifier('loginSms', () => new LoginSmsController());
