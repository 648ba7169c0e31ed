import { charactersOf } from './input-formatter.ts';
import { InputFrame, type InputFrameProps } from './input-frame.tsx';
import { TextControl, type TextControlProps } from './text-control.tsx';
import { useFormField, type Validator } from './use-form-field.ts';

interface CorvaneTextareaProps
  extends Pick<
      TextControlProps,
      | 'value'
      | 'onChanged'
      | 'onSubmitted'
      | 'textInputAction'
      | 'hint'
      | 'enabled'
      | 'autoFocus'
      | 'semanticLabel'
      | 'testId'
    >,
    Pick<InputFrameProps, 'look' | 'label' | 'backgroundColor' | 'className'> {
  maxLength: number;
  /** Counts the characters beneath the text. */
  showCounter?: boolean;
  minLines?: number;
  maxLines: number;
  validator?: Validator<string>;
}

/** A field for several lines. It grows with its text from `minLines` to `maxLines`, then the text scrolls. */
export function CorvaneTextarea({
  look,
  label,
  backgroundColor,
  className,
  showCounter = true,
  validator,
  ...control
}: CorvaneTextareaProps) {
  const { value, onChanged, maxLength } = control;
  const field = useFormField({ value, onChanged, validator });
  return (
    <InputFrame
      {...{ look, label, backgroundColor, className }}
      hasText={value !== ''}
      errorText={field.errorText}
      counter={showCounter ? `${charactersOf(value).length}/${maxLength}` : undefined}
    >
      <TextControl
        {...control}
        semanticLabel={control.semanticLabel ?? label}
        isInvalid={field.errorText !== undefined}
        onChanged={field.change}
      />
    </InputFrame>
  );
}
