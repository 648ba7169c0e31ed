import { DatabaseError } from './database/sql-connection.ts';

/** Whether something failed because the phone has no room left, also when other failures came of that one. */
export function isDiskFull(error: unknown): boolean {
  if (!(error instanceof Error)) return false;
  if (error instanceof DatabaseError && error.isDiskFull) return true;
  return error.name === 'QuotaExceededError' || isDiskFull(error.cause);
}
