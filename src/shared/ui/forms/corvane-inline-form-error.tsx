import { clsx } from 'clsx';
import styles from './corvane-inline-form-error.module.css';

interface CorvaneInlineFormErrorProps {
  message: string;
  className?: string | undefined;
}

/** Says under a value what is wrong with it. It is read aloud when it appears. */
export function CorvaneInlineFormError({ message, className }: CorvaneInlineFormErrorProps) {
  return (
    <span className={clsx(styles.error, className)} role="alert">
      {message}
    </span>
  );
}
