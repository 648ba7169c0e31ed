import { CorvaneIconButton } from '../buttons/corvane-icon-button.tsx';
import styles from './corvane-number-stepper.module.css';

interface CorvaneNumberStepperProps {
  value: number;
  onChanged: (value: number) => void;
  min: number;
  max: number;
}

/** A number that goes up and down by one. */
export function CorvaneNumberStepper({ value, onChanged, min, max }: CorvaneNumberStepperProps) {
  return (
    <div className={styles.stepper}>
      <CorvaneIconButton
        size="small"
        tinted
        icon="remove"
        semanticLabel="减少"
        onPressed={value > min ? () => onChanged(value - 1) : undefined}
      />
      <output className={styles.value}>{value}</output>
      <CorvaneIconButton
        size="small"
        tinted
        icon="add"
        semanticLabel="增加"
        onPressed={value < max ? () => onChanged(value + 1) : undefined}
      />
    </div>
  );
}
