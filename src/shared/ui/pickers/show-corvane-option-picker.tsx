import { useState } from 'react';
import { type Navigator, useRoute } from '#runtime/navigation/index.ts';
import { CorvaneButton } from '../buttons/corvane-button.tsx';
import { CorvaneOptionWheel } from './corvane-option-wheel.tsx';
import { CorvanePickerSheet } from './corvane-picker-sheet.tsx';

export interface CorvanePickerOption<T> {
  value: T;
  label: string;
}

interface OptionPickerProps<T> {
  title: string;
  options: readonly CorvanePickerOption<T>[];
  /** The present choice. */
  value?: T | undefined;
}

/**
 * Lets the person choose one of a list on a wheel. Returns nothing when they close it:
 *
 * ```ts
 * const gender = await showCorvaneOptionPicker(navigator, { title: '选择性别', options: genders, value });
 * ```
 */
export function showCorvaneOptionPicker<T>(
  navigator: Navigator,
  picker: OptionPickerProps<T>,
): Promise<T | undefined> {
  return navigator.push<T>(<OptionPickerSheet {...picker} />, { kind: 'sheet', name: 'option-picker' });
}

function OptionPickerSheet<T>({ title, options, value }: OptionPickerProps<T>) {
  const route = useRoute<T>();
  const [selected, setSelected] = useState(() =>
    Math.max(
      0,
      options.findIndex((option) => option.value === value),
    ),
  );
  return (
    <CorvanePickerSheet title={title}>
      <div style={{ height: 260 }}>
        <CorvaneOptionWheel
          label={title}
          itemCount={options.length}
          labelOf={(index) => options[index]?.label ?? ''}
          selectedIndex={selected}
          onChanged={setSelected}
        />
      </div>
      <CorvaneButton size="large" label="确认" onPressed={() => route.close(options[selected]?.value)} />
    </CorvanePickerSheet>
  );
}
