import type { SecureStorage } from '#platform/secure-storage/index.ts';
import { CoalescedRuns } from '#runtime/async/coalesced-runs.ts';
import type { UnsavedFormName, UnsavedForms } from '../domain/unsaved-forms.ts';

const forms: readonly UnsavedFormName[] = ['basicInfo', 'receiving'];

const keyOf = (form: UnsavedFormName, accountId: string) => `application.unsaved.${form}.${accountId}`;

/** Encrypted: numbers of bank accounts and identity cards are among it. */
export class SecureUnsavedForms implements UnsavedForms {
  readonly #storage: SecureStorage;
  readonly #accountId: string;
  readonly #writes = new Map(forms.map((form) => [form, new CoalescedRuns()]));
  /** Newer than what the storage may still be writing. */
  readonly #latest = new Map<UnsavedFormName, object | undefined>();
  #isClosed = false;

  constructor(storage: SecureStorage, accountId: string) {
    this.#storage = storage;
    this.#accountId = accountId;
  }

  async read(form: UnsavedFormName): Promise<unknown> {
    if (this.#latest.has(form)) return this.#latest.get(form);
    try {
      const stored = await this.#storage.read(keyOf(form, this.#accountId));
      return stored && JSON.parse(stored);
    } catch (error) {
      console.warn('What was typed earlier can’t be read', error);
      return undefined;
    }
  }

  keep(form: UnsavedFormName, content: object) {
    this.#latest.set(form, content);
    this.#write(form, (key) => this.#storage.write(key, JSON.stringify(content)));
  }

  forget(form: UnsavedFormName) {
    this.#latest.set(form, undefined);
    this.#write(form, (key) => this.#storage.delete(key));
  }

  async close() {
    this.#isClosed = true;
    await Promise.all(forms.map((form) => this.#writes.get(form)?.run(async () => {})));
  }

  #write(form: UnsavedFormName, write: (key: string) => Promise<void>) {
    void this.#writes.get(form)?.run(async () => {
      if (this.#isClosed) return;
      await write(keyOf(form, this.#accountId)).catch((error) =>
        console.warn('What is being typed lasts only as long as the app', error),
      );
    });
  }
}

/** After a sign-out. */
export const clearUnsavedForms = (storage: SecureStorage, accountId: string) =>
  Promise.all(forms.map((form) => storage.delete(keyOf(form, accountId))));
