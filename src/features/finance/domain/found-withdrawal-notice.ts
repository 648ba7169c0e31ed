import type { WorkerWithdrawalModel } from '#api/worker-finance-models.ts';
import { port } from '#runtime/providers/index.ts';

/** Tells technicians of a withdrawal whose answer never came. They were asked to try again, and would have it twice. */
export const foundWithdrawalNoticeProvider =
  port<(withdrawal: WorkerWithdrawalModel) => Promise<void>>('foundWithdrawalNotice');
