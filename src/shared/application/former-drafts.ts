import {
  fromStored,
  jsonObject,
  list,
  listOfFitting,
  optional,
  record,
  text,
  withDefault,
} from '#api/json/index.ts';
import type { Files } from '#platform/files/index.ts';
import type { SecureStorage } from '#platform/secure-storage/index.ts';
import type { DraftKind, KeptDraft } from './draft.ts';

/*
 * Where the first release kept what people had begun: the texts of each form in a value of its own, and forms with photos
 * in a folder each. Whoever updates the app finds all of it in its form.
 */

/** What was typed, by the form. */
const typedForms = [
  'basicInfo',
  'dispute',
  'feedback',
  'publicProfile',
  'receiving',
  'refund',
  'report',
  'review',
] as const satisfies readonly DraftKind[];

/** `chats` has what was written in all conversations, by their ids. */
const formKey = (form: (typeof typedForms)[number] | 'chats', accountId: string) =>
  `unsavedForm.${form}.${accountId}`;
const folderOf = (accountId: string) => `evidence/${encodeURIComponent(accountId)}`;

const FormerPhotos = record({
  description: withDefault(text, ''),
  photos: withDefault(list(record({ path: text, origin: optional(text) })), []),
});

/** What the folder of a form with photos was named after. An evidence had only the id of its incident. */
function thingOf(folderName: string): Pick<KeptDraft, 'kind' | 'about'> {
  const key = decodeURIComponent(folderName);
  const [, kind, about = ''] = /^(arrival|post|refusal|start)(?:-(.+))?$/.exec(key) ?? [];
  return kind ? { kind, about } : { kind: 'evidence', about: key };
}

const kept = (thing: Pick<KeptDraft, 'kind' | 'about'>, content: object): KeptDraft => ({
  ...thing,
  content,
  id: crypto.randomUUID(),
  version: 1,
  changedAt: Date.now(),
  isBlank: false,
  isFound: false,
});

/** What would be there twice if it was sent again, by the command that has sent it. */
const separateForms: Partial<Record<string, DraftKind>> = {
  createFeedback: 'feedback',
  createPost: 'post',
  createReport: 'report',
};
const SentRequests = listOfFitting(record({ command: text, requestId: text, input: jsonObject }));

/**
 * A form that was sent without an answer goes by its request, as the journal has it: once that turns out to have arrived,
 * its draft ends. Only the words tell which one it was.
 */
async function asSent(drafts: readonly KeptDraft[], accountId: string, storage: SecureStorage) {
  // So it is at every start but one.
  if (drafts.length === 0) return drafts;
  const requests = fromStored(SentRequests, await storage.read(`journal.${accountId}`)) ?? [];
  return drafts.map((draft) => {
    const { content, text: written = content } = draft.content as Readonly<Record<string, unknown>>;
    const words = String(written).trim();
    const sent = requests.find(
      ({ command, input }) =>
        words &&
        separateForms[command] === draft.kind &&
        // Whom a report is about stood before it.
        String(input.description ?? input.content).endsWith(words),
    );
    return sent ? { ...draft, id: sent.requestId } : draft;
  });
}

/** Removes what was taken over. */
export async function clearFormerDrafts(accountId: string, storage: SecureStorage, files: Files) {
  for (const form of [...typedForms, 'chats'] as const) await storage.delete(formKey(form, accountId));
  await files.remove(folderOf(accountId));
}

/** Leaves everything where it is. */
export async function formerDrafts(
  accountId: string,
  storage: SecureStorage,
  files: Files,
): Promise<readonly KeptDraft[]> {
  const drafts: KeptDraft[] = [];
  const photographed = async (folder: string) =>
    fromStored(FormerPhotos, await (await files.read(`${folder}/draft.json`))?.text());
  for (const kind of typedForms) {
    const typed = fromStored(jsonObject, await storage.read(formKey(kind, accountId)));
    // The pictures of a feedback or a report lay apart from its words, beside what it was about.
    const pictures = await photographed(`${folderOf(accountId)}/${kind}`);
    if (!typed && !pictures) continue;
    const { about = pictures?.description ?? '', ...content } = typed ?? {};
    const photos = pictures && pictures.description === about && { photos: pictures.photos };
    drafts.push(kept({ kind, about: String(about) }, { ...content, ...photos }));
  }
  const texts = fromStored(jsonObject, await storage.read(formKey('chats', accountId))) ?? {};
  for (const [about, written] of Object.entries(texts)) {
    const list = typeof written === 'string' ? [{ text: written }] : written;
    drafts.push(kept({ kind: 'chat', about }, { texts: list }));
  }
  for (const { name, path } of await files.list(folderOf(accountId))) {
    const draft = name === 'feedback' || name === 'report' ? undefined : await photographed(path);
    if (draft) drafts.push(kept(thingOf(name), { text: draft.description, photos: draft.photos }));
  }
  return asSent(drafts, accountId, storage);
}
