import type { JsonObject } from '#api/json/index.ts';

/*
 * What a chat message carries beside its text is read field by field: whatever doesn't fit is missing, and the rest of
 * the message shows all the same.
 */
type Payload = JsonObject | undefined;

export function chatPayloadText(payload: Payload, key: string): string | undefined {
  const value = payload?.[key];
  if (value === undefined || value === null) return undefined;
  return String(value).trim() || undefined;
}

export function chatPayloadDouble(payload: Payload, key: string): number | undefined {
  const value = payload?.[key];
  const number = typeof value === 'number' ? value : Number(chatPayloadText(payload, key) ?? Number.NaN);
  return Number.isFinite(number) ? number : undefined;
}

export function chatPayloadInt(payload: Payload, key: string): number | undefined {
  const value = payload?.[key];
  if (typeof value === 'number') return Number.isFinite(value) ? Math.trunc(value) : undefined;
  const text = chatPayloadText(payload, key);
  return text !== undefined && /^[-+]?\d+$/.test(text) ? Number(text) : undefined;
}

export function chatPayloadDate(payload: Payload, key: string): Date | undefined {
  const text = chatPayloadText(payload, key);
  const date = new Date(text ?? Number.NaN);
  return Number.isNaN(date.getTime()) ? undefined : date;
}
