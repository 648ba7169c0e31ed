import { CorvanePressable } from '../buttons/corvane-pressable.tsx';
import { CorvaneFormValueCell } from '../forms/corvane-form-value-cell.tsx';
import { CorvaneInlineFormError } from '../forms/corvane-inline-form-error.tsx';
import { CorvaneDisclosureArrow } from '../surfaces/corvane-disclosure-arrow.tsx';
import { CorvaneText } from '../text/corvane-text.tsx';
import styles from './corvane-picker-field.module.css';

export interface CorvanePickerFieldProps {
  label: string;
  /** What was chosen, as text. */
  value?: string | undefined;
  /** Shown while nothing is chosen. */
  placeholder: string;
  /** Opens the picker. */
  onTap: () => void;
  enabled?: boolean | undefined;
  required?: boolean | undefined;
  labelWidth?: number | undefined;
  errorText?: string | undefined;
  testId?: string | undefined;
}

/** A row that shows a choice and opens what to choose from. */
export function CorvanePickerField({
  label,
  value = '',
  placeholder,
  onTap,
  enabled = true,
  required,
  labelWidth,
  errorText,
  testId,
}: CorvanePickerFieldProps) {
  const isChosen = value.trim() !== '';
  const shown = isChosen ? value : placeholder;
  return (
    <CorvanePressable
      className={styles.field}
      onPressed={enabled ? onTap : undefined}
      semanticLabel={`${label}，${shown}`}
      testId={testId}
    >
      <CorvaneFormValueCell
        label={label}
        required={required}
        labelWidth={labelWidth}
        trailing={<CorvaneDisclosureArrow />}
      >
        <div className={styles.value}>
          <CorvaneText maxLines={2} color={isChosen ? 'onSurface' : 'outline'}>
            {shown}
          </CorvaneText>
          {errorText && <CorvaneInlineFormError message={errorText} />}
        </div>
      </CorvaneFormValueCell>
    </CorvanePressable>
  );
}
