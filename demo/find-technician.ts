import { Refusal } from './envelope.ts';
import { type Technician, technicianNumbered, technicians } from './world/technicians.ts';

export function technicianOf(workerNo: string | undefined): Technician {
  const technician = technicianNumbered(workerNo ?? '');
  if (!technician) throw new Refusal(404, 'WORKER_NOT_FOUND', '技师不存在');
  return technician;
}

/** The technician whom an account belongs to; nobody else may ask for what is theirs. */
export function technicianWith(account: { readonly id: string }): Technician {
  const technician = technicians.find(({ accountId }) => accountId === account.id);
  if (!technician) throw new Refusal(403, 'WORKER_NOT_APPROVED', '技师入驻审核尚未通过');
  return technician;
}
