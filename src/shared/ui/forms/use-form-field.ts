import { createContext, useContext, useLayoutEffect, useRef, useState } from 'react';
import type { CorvaneFormHandle } from './use-corvane-form.ts';

export const FormContext = createContext<CorvaneFormHandle | undefined>(undefined);

/**
 * When a field begins to show what is wrong with it. Every field does when its form is validated.
 * - `change`: as soon as its value was changed.
 * - `leave`: when the person leaves it. One that is still empty is let alone until the form was validated.
 * - `submit`: not before the form was validated, from then on with every change.
 */
export type ValidateOn = 'change' | 'leave' | 'submit';

/** Returns the text that says what is wrong with a value, or nothing. */
export type Validator<V> = (value: V) => string | undefined;

export interface FormFieldRules<V> {
  validator?: Validator<V> | undefined;
  validateOn?: ValidateOn | undefined;
  /** A message from elsewhere, such as the backend's. It replaces the validator's for as long as it is given. */
  forceErrorText?: string | undefined;
}

interface FormFieldOptions<V> extends FormFieldRules<V> {
  value: V;
  onChanged?: ((value: V) => void) | undefined;
}

/** Makes something with a value a field of the form around it. The message is found again whenever it is drawn. */
export function useFormField<V>({
  value,
  onChanged,
  validator,
  validateOn = 'change',
  forceErrorText,
}: FormFieldOptions<V>) {
  const form = useContext(FormContext);
  const [firstValue] = useState(value);
  const [isJudged, setJudged] = useState(false);
  const wasSubmitted = useRef(false);
  const message = validator?.(value);

  useLayoutEffect(() =>
    form?.join({
      check() {
        wasSubmitted.current = true;
        setJudged(validateOn !== 'leave' || message !== undefined);
        return (forceErrorText ?? message) === undefined;
      },
      reset() {
        wasSubmitted.current = false;
        setJudged(false);
        if (value !== firstValue) onChanged?.(firstValue);
      },
    }),
  );

  // A value that its owner changed, after a picker for example, counts as changed by the person.
  const isShown = isJudged || (validateOn === 'change' && value !== firstValue);
  return {
    errorText: forceErrorText ?? (isShown ? message : undefined),
    /** The person gives it another value. */
    change(next: V) {
      if (validateOn === 'change') setJudged(true);
      // Once it is right, it is let alone until it is left again.
      if (validateOn === 'leave' && !validator?.(next)) setJudged(false);
      onChanged?.(next);
    },
    /** The person goes elsewhere. */
    leave() {
      if (validateOn === 'leave' && (value || wasSubmitted.current)) setJudged(message !== undefined);
    },
  };
}
