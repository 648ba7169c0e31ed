import { provider } from '#runtime/providers/index.ts';

/** The forms of the application that take long to fill in. */
export type UnsavedFormName = 'basicInfo' | 'receiving';

/** What the signed-in person has typed and not saved yet. It survives the death of the app. */
export interface UnsavedForms {
  read(form: UnsavedFormName): Promise<unknown>;
  /** Returns at once; of changes in a burst the last one counts. */
  keep(form: UnsavedFormName, content: object): void;
  /** What was typed is saved, or not wanted any more. */
  forget(form: UnsavedFormName): void;
}

export const unsavedFormsProvider = provider<UnsavedForms | undefined>('unsavedForms', () => undefined, {
  keep: 'untilSignOut',
});
