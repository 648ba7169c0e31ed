import type { AppMode } from '#shared/application/app-mode.ts';

/** What a push is about. It comes from outside, so any part may be missing. */
export interface PushNotificationOpen {
  readonly pushDeliveryId?: string;
  /** In capitals, such as `ORDER_CHANGED`. */
  readonly type?: string;
  readonly orderId?: string;
  readonly conversationId?: string;
  readonly supportConversationId?: string;
  /** The role that it is meant for. */
  readonly targetMode?: AppMode;
}

const uuid = /^[0-9a-f]{8}-[0-9a-f]{4}-[0-9a-f]{4}-[0-9a-f]{4}-[0-9a-f]{12}$/i;
const modes = new Map<string | undefined, AppMode>([
  ['CUSTOMER', 'customer'],
  ['WORKER', 'worker'],
]);

export const PushNotificationOpen = {
  /** Reads a notification's payload, a record or JSON text; `undefined` if it has no known field. */
  fromPayload(payload: unknown): PushNotificationOpen | undefined {
    const fields = fieldsOf(payload);
    if (!fields) return undefined;
    const pushDeliveryId = textOf(fields.pushDeliveryId);
    const type = textOf(fields.type)?.toUpperCase();
    const orderId = textOf(fields.orderId);
    const conversationId = textOf(fields.conversationId);
    if (!pushDeliveryId && !type && !orderId && !conversationId) return undefined;

    const supportId = type === 'SUPPORT_MESSAGE' ? textOf(fields.supportConversationId) : undefined;
    const supportConversationId = supportId && uuid.test(supportId) ? supportId : undefined;
    const targetMode = supportConversationId
      ? 'customer'
      : modes.get(textOf(fields.targetMode)?.toUpperCase());
    return {
      pushDeliveryId,
      type,
      orderId,
      conversationId,
      supportConversationId,
      targetMode,
    } satisfies Record<keyof PushNotificationOpen, unknown>;
  },
};

type Fields = Record<string, unknown>;

/** All fields in one record. Push services wrap the backend's payload into their own, so inner fields win. */
function fieldsOf(payload: unknown): Fields | undefined {
  if (typeof payload === 'string') return fieldsOf(parsed(payload));
  if (typeof payload !== 'object' || payload === null || Array.isArray(payload)) return undefined;
  // Without a prototype, a name from outside can only ever be a field.
  const fields: Fields = Object.assign(Object.create(null), payload);
  for (const wrapper of ['payload', 'transmission']) Object.assign(fields, fieldsOf(fields[wrapper]));
  return fields;
}

function parsed(text: string): unknown {
  try {
    return JSON.parse(text);
  } catch {
    return undefined;
  }
}

function textOf(value: unknown) {
  const text = typeof value === 'string' ? value.trim() : '';
  return text.length > 0 && text.length <= 128 ? text : undefined;
}
