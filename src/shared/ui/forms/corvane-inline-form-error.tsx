import { clsx } from 'clsx';
import { CappedTextScale } from '../theme/text-scale.tsx';
import styles from './corvane-inline-form-error.module.css';

interface CorvaneInlineFormErrorProps {
  message: string;
  className?: string | undefined;
}

/** Says under a value what is wrong with it. It is read aloud when it appears. */
export function CorvaneInlineFormError({ message, className }: CorvaneInlineFormErrorProps) {
  return (
    <CappedTextScale>
      <span className={clsx(styles.error, className)} role="alert">
        {message}
      </span>
    </CappedTextScale>
  );
}
