import { groupBankCardNumber, normalizeChineseMainlandPhone } from '#core/input/number-rules.ts';

/** What a text input holds, and where its caret is. */
export interface EditingValue {
  text: string;
  caret: number;
}

/**
 * Shapes what was just typed or pasted; `previous` is the text before that. A text that an input method is still
 * composing never comes here.
 */
export type InputFormatter = (typed: EditingValue, previous: string) => EditingValue;

/** Shapes the text as a whole and leaves the caret at its end. */
export const rewriting =
  (rewrite: (text: string) => string): InputFormatter =>
  ({ text }) => {
    const rewritten = rewrite(text);
    return { text: rewritten, caret: rewritten.length };
  };

/** Takes only what matches: `accepting(/\d/g)`. */
export const accepting =
  (pattern: RegExp): InputFormatter =>
  ({ text, caret }) => {
    const accepted = (part: string) => (part.match(pattern) ?? []).join('');
    return { text: accepted(text), caret: accepted(text.slice(0, caret)).length };
  };

export const digitsOnly = accepting(/\d/g);

export const inUpperCase: InputFormatter = ({ text, caret }) => ({ text: text.toUpperCase(), caret });

const segmenter = new Intl.Segmenter('zh');

/** The characters as a person counts them: a flag or a family is one. */
export const charactersOf = (text: string) => Array.from(segmenter.segment(text), ({ segment }) => segment);

/** Takes as much of what was typed as there is room for. What stood there before is never pushed out. */
export const atMost =
  (limit: number): InputFormatter =>
  ({ text, caret }, previous) => {
    const room = Math.max(limit, charactersOf(previous).length);
    const excess = charactersOf(text).length - room;
    if (excess <= 0) return { text, caret };
    const beforeCaret = charactersOf(text.slice(0, caret)).slice(0, -excess).join('');
    const fitting = charactersOf(beforeCaret + text.slice(caret)).slice(0, room);
    return { text: fitting.join(''), caret: beforeCaret.length };
  };

/** Keeps a mobile number at its eleven digits; a country's code that came along with a paste goes. */
export const chineseMainlandPhoneFormatter = rewriting((text) =>
  normalizeChineseMainlandPhone(text).slice(0, 11),
);

/** Keeps a card number, of 30 digits at most, as it is printed on the card. */
export const bankCardNumberFormatter = rewriting((text) =>
  groupBankCardNumber(text.replace(/\D/g, '').slice(0, 30)),
);
