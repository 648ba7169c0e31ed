import type { ChangeEvent, CompositionEvent } from 'react';
import { useRef } from 'react';
import type { EditingValue, InputFormatter } from './input-formatter.ts';

type TextElement = HTMLInputElement | HTMLTextAreaElement;

interface TextEntryOptions {
  value: string;
  onChanged: (text: string) => void;
  formatters: InputFormatter[];
}

/**
 * Carries a text between an input element and its owner, shaped by the formatters. While an input method composes,
 * the owner gets every letter and the text stays untouched: it is shaped once the composition is over.
 */
export function useTextEntry({ value, onChanged, formatters }: TextEntryOptions) {
  const beforeComposing = useRef<string>(undefined);

  const settle = (element: TextElement, previous: string) => {
    const typed = { text: element.value, caret: element.selectionEnd ?? element.value.length };
    const shaped = formatters.reduce<EditingValue>((edit, format) => format(edit, previous), typed);
    // Written here and not left to the next render, which would put the caret at the end.
    if (shaped.text !== typed.text) element.value = shaped.text;
    if (shaped.text !== typed.text || shaped.caret !== typed.caret) {
      element.setSelectionRange(shaped.caret, shaped.caret);
    }
    if (shaped.text !== value) onChanged(shaped.text);
  };

  return {
    value,
    onChange({ currentTarget: element }: ChangeEvent<TextElement>) {
      if (beforeComposing.current === undefined) settle(element, value);
      else onChanged(element.value);
    },
    onCompositionStart() {
      beforeComposing.current = value;
    },
    onCompositionEnd({ currentTarget: element }: CompositionEvent<TextElement>) {
      const previous = beforeComposing.current ?? value;
      beforeComposing.current = undefined;
      settle(element, previous);
    },
  };
}
