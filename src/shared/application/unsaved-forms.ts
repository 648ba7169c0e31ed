import { useEffect, useState } from 'react';
import { fromStored, jsonObject } from '#api/json/index.ts';
import { whileSignedIn } from '#core/session/while-signed-in.ts';
import { secureStorage } from '#platform/secure-storage/index.ts';
import { CoalescedRuns } from '#runtime/async/coalesced-runs.ts';
import { type Providers, type Ref, useProviders } from '#runtime/providers/index.ts';

/** The forms that take long to fill in, and what is being written in chats. */
const forms = [
  'basicInfo',
  'receiving',
  'publicProfile',
  'feedback',
  'report',
  'review',
  'refund',
  'dispute',
  'chats',
] as const;
type UnsavedFormName = (typeof forms)[number];

const keyOf = (form: UnsavedFormName, accountId: string) => `unsavedForm.${form}.${accountId}`;

/**
 * Drafts: what the signed-in person has typed and not sent yet. They survive the death of the app. Encrypted: numbers of
 * bank accounts and identity cards are among them.
 */
class UnsavedForms {
  readonly #accountId: string;
  readonly #writes = new Map(forms.map((form) => [form, new CoalescedRuns()]));
  /** What was read or kept, which may be newer than what the storage has written. */
  readonly #latest = new Map<UnsavedFormName, object | undefined>();
  #isClosed = false;

  constructor(accountId: string) {
    this.#accountId = accountId;
  }

  async read(form: UnsavedFormName): Promise<unknown> {
    try {
      const stored = this.#latest.has(form)
        ? undefined
        : await secureStorage.read(keyOf(form, this.#accountId));
      // Something may have been typed meanwhile.
      if (!this.#latest.has(form)) this.#latest.set(form, fromStored(jsonObject, stored));
    } catch (error) {
      console.warn('What was typed earlier can’t be read', error);
    }
    return this.#latest.get(form);
  }

  /** Returns at once; of changes in a burst the last one counts. */
  keep(form: UnsavedFormName, content: object) {
    this.#latest.set(form, content);
    this.#write(form, (key) => secureStorage.write(key, JSON.stringify(content)));
  }

  /** Changes a part of what was read, and leaves the rest as it is by now. */
  keepPart(form: UnsavedFormName, part: object) {
    this.keep(form, { ...this.#latest.get(form), ...part });
  }

  /** What was typed is saved, or not wanted any more. */
  forget(form: UnsavedFormName) {
    this.#latest.set(form, undefined);
    this.#write(form, (key) => secureStorage.delete(key));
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

export const unsavedFormsProvider = whileSignedIn('unsavedForms', (accountId) => new UnsavedForms(accountId));

/** After a sign-out. */
export const clearUnsavedForms = (accountId: string) =>
  Promise.all(forms.map((form) => secureStorage.delete(keyOf(form, accountId))));

/** Whether the person has left this form without saving what they changed. */
export const hasUnsaved = async (providers: Providers, form: UnsavedFormName) =>
  Boolean(await providers.read(unsavedFormsProvider)?.read(form));

/** What a form begins with: what is saved, and over it what was typed before the person or the app had to go. */
export const withUnsaved = async <Content extends object>(
  ref: Ref,
  form: UnsavedFormName,
  saved: Content,
) => ({ ...saved, ...(await unsavedPart(ref, form, saved)) });

/** The latter alone, for a form that keeps only what somebody touches of it. */
export async function unsavedPart<Content extends object>(
  ref: Ref,
  form: UnsavedFormName,
  saved: Content,
): Promise<Partial<Content>> {
  const typed = (await ref.read(unsavedFormsProvider)?.read(form)) ?? {};
  // Another version of the app may have typed a text where this one has a list.
  const fitting = Object.entries(typed).filter(([name, value]) => {
    const known = saved[name as keyof Content];
    return known === undefined || kindOf(known) === kindOf(value);
  });
  return Object.fromEntries(fitting) as Partial<Content>;
}

const kindOf = (value: unknown) => (Array.isArray(value) ? 'list' : typeof value);

/** The same for a form about one thing of many: what was typed about another one doesn't belong there. */
export async function withUnsavedAbout<Content extends { readonly about: string }>(
  ref: Ref,
  form: UnsavedFormName,
  saved: Content,
) {
  const typed = await withUnsaved(ref, form, saved);
  return typed.about === saved.about ? typed : saved;
}

/** The content of a form while somebody fills it in. Each change is kept on the device until `forget` is called. */
export function useUnsavedForm<Content extends object>(name: UnsavedFormName, opened: Content) {
  const unsaved = useProviders().read(unsavedFormsProvider);
  const [initial] = useState(opened);
  const [content, setContent] = useState(initial);
  useEffect(() => {
    if (content !== initial) unsaved?.keep(name, content);
  }, [unsaved, name, content, initial]);
  return {
    content,
    change: (part: Partial<Content>) => setContent((present) => ({ ...present, ...part })),
    forget: () => unsaved?.forget(name),
  };
}
