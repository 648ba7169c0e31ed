import { Range, Root, Thumb, Track } from '@radix-ui/react-slider';
import { useState } from 'react';
import styles from './corvane-slider.module.css';

type Values = readonly [number] | readonly [number, number];

interface CorvaneSliderProps<V extends Values> {
  /** One value, or both ends of a range. */
  values: V;
  min: number;
  max: number;
  step?: number;
  /** Without it the slider is disabled. */
  onChanged?: ((values: { [end in keyof V]: number }) => void) | undefined;
  /** A value in words, which is shown above the finger and read aloud: "35岁". */
  valueText?: (value: number) => string;
  /** The spoken name of each thumb. */
  semanticLabels: { readonly [end in keyof V]: string };
  testId?: string;
}

/**
 * ```tsx
 * <CorvaneSlider
 *   values={[from, to]}
 *   min={18}
 *   max={60}
 *   valueText={(age) => `${age}岁`}
 *   semanticLabels={['最小年龄', '最大年龄']}
 *   onChanged={([from, to]) => setAges({ from, to })}
 * />
 * ```
 */
export function CorvaneSlider<V extends Values>({
  values,
  min,
  max,
  step = 1,
  onChanged,
  valueText = String,
  semanticLabels,
  testId,
}: CorvaneSliderProps<V>) {
  const [isHeld, setHeld] = useState(false);
  return (
    <Root
      className={styles.slider}
      value={[...values]}
      min={min}
      max={max}
      step={step}
      disabled={!onChanged}
      onValueChange={(next) => onChanged?.(next as { [end in keyof V]: number })}
      onPointerDown={() => setHeld(true)}
      onLostPointerCapture={() => setHeld(false)}
      data-held={isHeld}
      data-testid={testId}
    >
      <Track className={styles.track}>
        <Range className={styles.range} />
      </Track>
      {values.map((value, end) => (
        <Thumb
          key={semanticLabels[end]}
          className={styles.thumb}
          aria-label={semanticLabels[end]}
          aria-valuetext={valueText(value)}
        >
          <span className={styles.bubble} aria-hidden>
            {valueText(value)}
          </span>
        </Thumb>
      ))}
    </Root>
  );
}
