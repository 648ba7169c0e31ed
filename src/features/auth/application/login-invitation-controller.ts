import { Notifier, notifier } from '#runtime/providers/index.ts';

/** The inviter's code that goes along with the next sign-in, and with that one only. */
export class LoginInvitationController extends Notifier<string> {
  override build() {
    return '';
  }

  setCode(code: string) {
    this.state = code.trim().toUpperCase();
    return this.state;
  }
}

export const loginInviterCodeProvider = notifier('loginInviterCode', () => new LoginInvitationController(), {
  keep: true,
});
