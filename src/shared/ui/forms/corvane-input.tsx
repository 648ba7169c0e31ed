import { InputFrame, type InputFrameProps } from './input-frame.tsx';
import { TextControl, type TextControlProps } from './text-control.tsx';

interface CorvaneInputProps extends TextControlProps, InputFrameProps {
  minLines?: number;
  /** More than one lets the field grow with its text up to here. */
  maxLines?: number;
}

/** A text field outside of forms: an amount, a comment. */
export function CorvaneInput({
  look,
  label,
  icon,
  prefix,
  trailing,
  helper,
  backgroundColor,
  className,
  ...control
}: CorvaneInputProps) {
  return (
    <InputFrame
      {...{ look, label, icon, prefix, trailing, helper, backgroundColor, className }}
      hasText={control.value !== ''}
    >
      <TextControl {...control} semanticLabel={control.semanticLabel ?? label} />
    </InputFrame>
  );
}
