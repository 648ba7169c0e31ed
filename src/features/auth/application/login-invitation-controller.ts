import { lookupTable } from '#runtime/lookup-table.ts';
import { Notifier, notifier } from '#runtime/providers/index.ts';

/** The inviter's code that is sent with the next sign-in, and with that one only. */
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

const notices = lookupTable({
  BOUND: '邀请人已绑定',
  ALREADY_BOUND: '已有邀请人，本次未重复绑定',
  HAS_ORDERS: '你已有历史订单，无法绑定邀请人',
  SELF_INVITATION: '不能使用自己的邀请码',
  INVALID_CODE: '邀请码无效，未绑定邀请人',
  INVITER_UNAVAILABLE: '邀请人账号不可用，未绑定',
});

/** The text for what became of the inviter's code. */
export const invitationNotice = (status: string) => notices[status] ?? '本次未绑定邀请人';
