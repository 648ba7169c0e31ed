import {
  isJsonObject,
  lenient,
  mapped,
  number,
  optional,
  record,
  text,
  wholeNumber,
  withDefault,
} from '#api/json/index.ts';
import { readUrl } from '#core/network/read-url.ts';

/** WeChat has called the app back. */
export interface WechatOpenSdkEvent {
  /** `SDK_CALLBACK_INVALID`: the host couldn't read the callback. */
  readonly type: string;
  /** A mini program has returned to the app. */
  readonly isMiniProgramReturn: boolean;
  readonly errorCode?: number;
  readonly message?: string;
  readonly appParameter: WechatAppParameter;
  readonly source?: string;
  readonly receivedAt?: Date;
}

const Callback = record({
  type: withDefault(text, 'UNKNOWN'),
  errorCode: optional(wholeNumber),
  message: optional(text),
  appParameter: mapped(optional(text), parseWechatAppParameter),
  source: optional(text),
  receivedAtMillis: lenient(number),
});

/** Fails when a value is of another kind than WeChat's callbacks have. */
export function readWechatOpenSdkEvent(event: Readonly<Record<string, unknown>>): WechatOpenSdkEvent {
  const appParameter = event.appParameter ?? event.extMsg;
  const { receivedAtMillis, ...callback } = Callback.fromJson({ ...event, appParameter });
  return {
    ...callback,
    isMiniProgramReturn: ['MINI_PROGRAM_RESPONSE', 'MINI_PROGRAM_REQUEST'].includes(callback.type),
    receivedAt: receivedAtMillis === undefined ? undefined : new Date(receivedAtMillis),
  };
}

/** What a mini program returns: a text whose format depends on the mini program. */
export interface WechatAppParameter {
  readonly raw: string;
  readonly values: ReadonlyMap<string, string>;
}

type Pairs = readonly (readonly [string, string])[];

/** Reads a JSON object, an address with a query, or a bare query: the first that contains a value. */
export function parseWechatAppParameter(text = ''): WechatAppParameter {
  const raw = text.trim();
  for (const readPairs of [fromJson, fromAddress, fromQuery]) {
    const pairs = readPairs(raw);
    if (pairs.length > 0) return { raw, values: new Map(pairs) };
  }
  return { raw, values: new Map() };
}

function fromJson(text: string): Pairs {
  try {
    const json: unknown = JSON.parse(text);
    if (!isJsonObject(json)) return [];
    return Object.entries(json)
      .filter(([, value]) => ['string', 'number', 'boolean'].includes(typeof value))
      .map(([key, value]) => [key, String(value)]);
  } catch {
    return [];
  }
}

/** The address may be that of a page within the mini program. */
const fromAddress = (text: string): Pairs => [...(readUrl(text, 'https://page/')?.searchParams ?? [])];

const fromQuery = (text: string): Pairs => (text.includes('=') ? [...new URLSearchParams(text)] : []);
