import { CorvaneToast } from '#shared/ui/toast/corvane-toast.ts';
import type { AuthController } from '../application/auth-controller.ts';

/** Tells what else came of a sign-in, once. Toasts replace each other: the last one is the most important. */
export function tellSignInNews(auth: AuthController) {
  const invitation = auth.takeInvitationNotice();
  const isRevoked = auth.takeLoginCancellationRevoked();
  const isBlocked = auth.takeLoginCancellationBlocked();
  if (invitation) CorvaneToast.info(invitation);
  if (isRevoked) CorvaneToast.success('账号注销申请已撤销');
  else if (isBlocked) CorvaneToast.info('上次注销因存在未完结业务未能完成，请处理后重新申请', 4000);
}
