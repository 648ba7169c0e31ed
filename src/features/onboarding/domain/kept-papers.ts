import { provider } from '#runtime/providers/index.ts';

/** A photo of a paper that was taken and hasn't arrived at the backend yet. */
export interface KeptPaper {
  readonly path: string;
  readonly file: File;
  /** It took the place of one that may have arrived all the same. */
  readonly isRetaken?: boolean;
}

/** The signed-in account's, by the codes of their types. They stay on the device until they are uploaded. */
export interface PaperStore {
  readAll(): Promise<ReadonlyMap<string, KeptPaper>>;
  /** Takes the file over, in place of an earlier one for the same type. */
  save(typeCode: string, path: string): Promise<void>;
  remove(typeCode: string): Promise<void>;
}

export const paperStoreProvider = provider<PaperStore | undefined>('paperStore', () => undefined, {
  keep: 'untilSignOut',
});
