import { CorvaneFormInput } from './corvane-form-input.tsx';
import { CorvaneFormValueCell, type CorvaneFormValueCellProps } from './corvane-form-value-cell.tsx';
import type { TextControlProps } from './text-control.tsx';
import type { Validator } from './use-form-field.ts';

interface CorvaneFormInputCellProps
  extends Omit<TextControlProps, 'semanticLabel'>,
    Omit<CorvaneFormValueCellProps, 'children'> {
  validator?: Validator<string>;
}

/** A labelled row to type into. Its message appears under the text as soon as it was changed. */
export function CorvaneFormInputCell({
  label,
  required,
  labelWidth,
  suffixText,
  trailing,
  ...input
}: CorvaneFormInputCellProps) {
  return (
    <CorvaneFormValueCell {...{ label, required, labelWidth, suffixText, trailing }}>
      <CorvaneFormInput {...input} look="plain" semanticLabel={label} />
    </CorvaneFormValueCell>
  );
}
