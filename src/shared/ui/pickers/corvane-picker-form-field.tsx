import { useFormField, type Validator } from '../forms/use-form-field.ts';
import { CorvanePickerField, type CorvanePickerFieldProps } from './corvane-picker-field.tsx';

interface CorvanePickerFormFieldProps
  extends Pick<CorvanePickerFieldProps, 'label' | 'placeholder' | 'onTap' | 'enabled' | 'testId'> {
  value: string;
  /** Called with the first value when the form is reset. */
  onChanged: (value: string) => void;
  validator: Validator<string>;
}

/** The picker row of a form that can't do without the choice. */
export function CorvanePickerFormField({ onChanged, validator, ...field }: CorvanePickerFormFieldProps) {
  const { errorText } = useFormField({ value: field.value, onChanged, validator });
  return <CorvanePickerField {...field} required errorText={errorText} />;
}
