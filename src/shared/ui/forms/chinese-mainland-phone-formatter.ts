import { normalizeChineseMainlandPhone } from '#core/input/number-rules.ts';
import { rewriting } from './input-formatter.ts';

/** Keeps a mobile number at its eleven digits; a country's code that came along with a paste goes. */
export const chineseMainlandPhoneFormatter = rewriting((text) =>
  normalizeChineseMainlandPhone(text).slice(0, 11),
);
