import type { Navigator } from '#runtime/navigation/index.ts';
import { showCorvaneOptionPicker } from '#shared/ui/pickers/show-corvane-option-picker.tsx';
import { nearestTo } from '../domain/travel-rules.ts';

/** Asks for one of some distances; returns nothing when the sheet is closed. */
export const pickKilometers = (
  navigator: Navigator,
  title: string,
  options: readonly number[],
  current: number,
) =>
  showCorvaneOptionPicker(navigator, {
    title,
    options: options.map((value) => ({ value, label: `${value} 公里` })),
    value: nearestTo(current, options),
  });
