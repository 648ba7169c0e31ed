import {
  lenient,
  mapped,
  number,
  optional,
  record,
  text,
  wholeNumber,
  withDefault,
} from '#api/json/index.ts';
import { parseWechatAppParameter, type WechatAppParameter } from './wechat-app-parameter.ts';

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
