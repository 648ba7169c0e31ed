import { type Navigator, useRoute } from '#runtime/navigation/index.ts';
import { dateText, dayOf } from '#shared/format/dates.ts';
import { CorvaneCell } from '#shared/ui/cells/corvane-cell.tsx';
import { showCorvaneDatePicker } from '#shared/ui/pickers/show-corvane-date-picker.tsx';
import { CorvaneBottomSheet } from '#shared/ui/sheets/corvane-bottom-sheet.tsx';
import { forever } from '../domain/receiving-form.ts';

interface ValidityOptions {
  /** A paper may be valid without an end. */
  readonly allowForever: boolean;
  /** It can't begin in the future. */
  readonly isStart: boolean;
}

/** Lets the person choose when a paper begins or ends to be valid; returns nothing when they close it. */
export async function pickValidityDate(
  navigator: Navigator,
  title: string,
  present: string,
  { allowForever, isStart }: ValidityOptions,
): Promise<string | undefined> {
  if (allowForever) {
    const isForever = await navigator.push<boolean>(<EndChoice />, { kind: 'sheet', label: title });
    if (isForever !== false) return isForever && forever;
  }
  const today = new Date();
  const chosen = dayOf(present.trim());
  const day = await showCorvaneDatePicker(navigator, {
    title,
    firstDate: new Date(1900, 0, 1),
    lastDate: isStart ? today : new Date(today.getFullYear() + 100, 11, 31),
    initialDate: Number.isNaN(chosen.getTime()) ? today : chosen,
  });
  return day && dateText(day);
}

/** Closes with whether there is no end. */
function EndChoice() {
  const route = useRoute<boolean>();
  return (
    <CorvaneBottomSheet hasHandle>
      <div>
        <CorvaneCell title="选择截止日期" onTap={() => route.close(false)} />
        <CorvaneCell title={forever} onTap={() => route.close(true)} />
      </div>
    </CorvaneBottomSheet>
  );
}
