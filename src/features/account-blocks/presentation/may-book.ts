import { withTimeLimit } from '#core/errors/time-limit.ts';
import type { Providers } from '#runtime/providers/index.ts';
import { CorvaneToast } from '#shared/ui/toast/corvane-toast.ts';
import { accountBlockRelationshipProvider } from '../application/account-blocks.ts';

/** Nobody waits longer for it: the backend refuses such a booking as well. */
const timeoutMs = 1_000;

/** Whether a technician can be booked. If one of the two has blocked the other, it says so. */
export async function mayBook(providers: Providers, accountId: string): Promise<boolean> {
  const relationship = providers.outcome(accountBlockRelationshipProvider(accountId));
  const known = await withTimeLimit(timeoutMs, relationship).catch(() => undefined);
  if (known?.blockedByMe) CorvaneToast.info('已拉黑该技师，取消拉黑后可预约');
  else if (known?.blockedMe) CorvaneToast.info('双方暂不可互动，请选择其他技师');
  else return true;
  return false;
}
