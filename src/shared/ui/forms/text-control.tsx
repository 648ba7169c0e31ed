import type { CSSProperties, FocusEvent, KeyboardEvent, Ref } from 'react';
import { atMost, type InputFormatter } from './input-formatter.ts';
import { stayInView } from './stay-in-view.ts';
import styles from './text-control.module.css';
import { useTextEntry } from './use-text-entry.ts';

const keyboards = {
  text: {},
  phone: { type: 'tel' },
  email: { inputMode: 'email' },
  number: { inputMode: 'numeric' },
  decimal: { inputMode: 'decimal' },
} as const;

const autofills = {
  telephoneNumber: 'tel',
  oneTimeCode: 'one-time-code',
  password: 'current-password',
  newPassword: 'new-password',
  email: 'email',
} as const;

type TextElement = HTMLInputElement | HTMLTextAreaElement;

/** What every text input of the kit understands. */
export interface TextControlProps {
  /** The text, which the screen keeps in a state of its own and never in a provider. */
  value: string;
  onChanged?: ((text: string) => void) | undefined;
  /** The keyboard's action key, or Enter, was pressed. Without it `next` goes to the next field, others leave. */
  onSubmitted?: (() => void) | undefined;
  onFocus?: (() => void) | undefined;
  onTap?: (() => void) | undefined;
  /** Shown while there is no text. */
  hint?: string | undefined;
  keyboardType?: keyof typeof keyboards | undefined;
  /** What the keyboard's action key shows. */
  textInputAction?: 'next' | 'done' | 'search' | 'send' | undefined;
  textCapitalization?: 'none' | 'characters' | undefined;
  obscureText?: boolean | undefined;
  readOnly?: boolean | undefined;
  enabled?: boolean | undefined;
  autoFocus?: boolean | undefined;
  /** In characters as a person counts them. More can't be typed. */
  maxLength?: number | undefined;
  formatters?: InputFormatter[] | undefined;
  autofillHint?: keyof typeof autofills | undefined;
  /** The spoken name, where neither label nor hint gives a good one. */
  semanticLabel?: string | undefined;
  testId?: string | undefined;
  /** To focus it. */
  ref?: Ref<HTMLElement> | undefined;
}

interface ControlProps extends TextControlProps {
  minLines?: number | undefined;
  /** More than one lets it grow with its text up to here; then it scrolls. */
  maxLines?: number | undefined;
  isInvalid?: boolean;
  onBlur?: () => void;
}

const ignore = () => {};

/** The bare input element. What it looks like is up to what is around it. */
export function TextControl(props: ControlProps) {
  const { value, onChanged = ignore, maxLength, formatters = [], minLines = 1, maxLines = 1 } = props;
  const limited = maxLength === undefined ? formatters : [...formatters, atMost(maxLength)];
  const attributes = {
    ...useTextEntry({ value, onChanged, formatters: limited }),
    className: styles.control,
    placeholder: props.hint,
    readOnly: props.readOnly,
    disabled: props.enabled === false,
    autoFocus: props.autoFocus,
    enterKeyHint: props.textInputAction,
    autoCapitalize: props.textCapitalization ?? 'none',
    autoComplete: props.autofillHint ? autofills[props.autofillHint] : 'off',
    spellCheck: false,
    'aria-label': props.semanticLabel ?? props.hint,
    'aria-invalid': props.isInvalid,
    'data-testid': props.testId,
    onFocus({ currentTarget }: FocusEvent<HTMLElement>) {
      stayInView(currentTarget);
      props.onFocus?.();
    },
    onBlur: props.onBlur,
    onClick: props.onTap,
  };

  if (maxLines > 1) {
    return (
      <span
        className={styles.growing}
        // Its copy of the text gives the textarea its height.
        data-text={value}
        style={{ '--min-lines': minLines, '--max-lines': maxLines } as CSSProperties}
      >
        <textarea
          {...attributes}
          ref={props.ref as Ref<HTMLTextAreaElement>}
          rows={minLines}
          onKeyDown={props.onSubmitted && ((event) => event.shiftKey || pressAction(event, props))}
        />
      </span>
    );
  }
  return (
    <input
      type={props.obscureText ? 'password' : 'text'}
      {...keyboards[props.keyboardType ?? 'text']}
      {...attributes}
      ref={props.ref as Ref<HTMLInputElement>}
      onKeyDown={(event) => pressAction(event, props)}
    />
  );
}

function pressAction(
  event: KeyboardEvent<TextElement>,
  { onSubmitted, textInputAction }: Pick<TextControlProps, 'onSubmitted' | 'textInputAction'>,
) {
  if (event.key !== 'Enter' || event.nativeEvent.isComposing) return;
  event.preventDefault();
  if (onSubmitted) onSubmitted();
  else if (textInputAction === 'next') fieldAfter(event.currentTarget)?.focus();
  else event.currentTarget.blur();
}

function fieldAfter(element: TextElement) {
  const fields = element.form?.querySelectorAll<TextElement>('input:enabled, textarea:enabled') ?? [];
  return Array.from(fields).find(
    (field) => !field.readOnly && element.compareDocumentPosition(field) & Node.DOCUMENT_POSITION_FOLLOWING,
  );
}
