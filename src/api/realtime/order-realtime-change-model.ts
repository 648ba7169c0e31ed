import { integer, kind, type ModelOf, record, text, timestamp, whereReadable } from '#api/json/index.ts';

const filledText = kind<string>(
  'a text with content',
  (json) => typeof json === 'string' && json.trim() !== '',
  (json) => json,
);

/** A notice for the technician, valid until the given server time in milliseconds since 1970. */
const WorkerAlertModel = record({ type: text, until: integer, title: filledText, body: filledText });
export type WorkerAlertModel = ModelOf<typeof WorkerAlertModel>;

/** Something happened to an order. */
export const OrderRealtimeChangeModel = record({
  /** `STATUS`, `AFTER_SALE`, `REFUND` or something newer. */
  changeType: text,
  eventId: text,
  occurredAt: timestamp,
  orderId: text,
  /** The order's status after the change. */
  status: text,
  /** A change counts even when its alert can't be shown. */
  workerAlert: whereReadable(WorkerAlertModel),
});
export type OrderRealtimeChangeModel = ModelOf<typeof OrderRealtimeChangeModel>;
