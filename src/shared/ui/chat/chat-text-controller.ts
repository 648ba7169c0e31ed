import { list, type ModelOf, optional, record, text, whereReadable } from '#api/json/index.ts';
import { waitAtMost } from '#runtime/async/wait-at-most.ts';
import { Broadcast } from '#runtime/broadcast.ts';
import { type Form, family, provider, type Ref } from '#runtime/providers/index.ts';
import { createChatClientMessageId } from '#shared/application/client-message-id.ts';
import { type Draft, draftsProvider } from '#shared/application/drafts.ts';

/** A text that would be lost with the app, under the id that its message has or will have. */
const WrittenText = record({ id: optional(text), text });
type WrittenText = ModelOf<typeof WrittenText>;

interface Unsent {
  readonly texts: readonly WrittenText[];
}

/** A phone that is slow to read what was begun must not keep anything from being sent. */
const longestReadingMs = 1_000;

/**
 * The text that somebody writes in a chat. The field itself holds it while it shows, so that no letter waits for
 * React; this keeps it while the field gives way to the button for talking.
 *
 * ```tsx
 * const [controller] = useState(() => new ChatTextController());
 * <CorvaneChatComposer controller={controller} onSend={() => controller.handOver(send)} … />
 * ```
 */
export class ChatTextController {
  /** One for each page of the chat: it may be opened again from an order that it shows. Only the last is uncovered. */
  #fields: readonly HTMLTextAreaElement[] = [];
  #text = '';
  readonly #createId: () => string;
  #id: string;
  /** Where what is unsent outlives the app, once that can be read. */
  draft?: Promise<Draft<Unsent> | undefined>;
  /** What was handed over and isn't stored yet, oldest first. */
  #handedOver: readonly { readonly id: string; readonly text: string; readonly hasFailed: boolean }[] = [];
  /** The letters of a word that is being put together, such as pinyin, are in the text already. */
  #isComposing = false;
  readonly #changes = new Broadcast();

  /** Calls the listener after every change, until the returned function is called. */
  readonly listen = this.#changes.listen;

  constructor(createId = createChatClientMessageId) {
    this.#createId = createId;
    this.#id = createId();
  }

  get text(): string {
    return this.#text;
  }

  set text(text: string) {
    this.#text = text;
    // That ends a composition, and no event says so.
    this.#isComposing = false;
    if (this.#field) this.#field.value = text;
    this.#noteChange();
  }

  get isBlank(): boolean {
    return this.#text.trim() === '';
  }

  /** Puts a text in place of the selection, as far as the field has room for it. */
  insert(text: string): void {
    const field = this.#field;
    if (!field) return;
    const { selectionStart, selectionEnd, maxLength } = field;
    const length = field.value.length - (selectionEnd - selectionStart) + text.length;
    if (maxLength >= 0 && length > maxLength) return;
    field.setRangeText(text, selectionStart, selectionEnd, 'end');
    this.changed();
  }

  /** Removes the selection, or what a person sees as the character before the cursor. */
  deleteBackward(): void {
    const field = this.#field;
    if (!field) return;
    const { selectionStart, selectionEnd, value } = field;
    const start =
      selectionStart === selectionEnd ? startOfCharacterBefore(value, selectionEnd) : selectionStart;
    field.setRangeText('', start, selectionEnd, 'end');
    this.changed();
  }

  /** What would be lost if the app was killed now. */
  get #unsaved(): readonly WrittenText[] {
    return [...this.#handedOver, { id: this.#id, text: this.#text }]
      .filter(({ text }) => text !== '')
      .map(({ id, text }) => ({ id, text }));
  }

  /** From now on what is unsent outlives the app. What it had left when it was killed is put into the empty field. */
  keepIn(draft: Draft<Unsent>, left: readonly WrittenText[]) {
    if (this.isBlank) {
      const [first] = left;
      if (first?.id && left.length === 1) this.#id = first.id;
      this.text = textOf(left);
    }
    const keep = () => {
      const texts = this.#unsaved;
      // An empty field begins another text.
      if (texts.length === 0) draft.end();
      else draft.change({ texts });
    };
    keep();
    this.listen(keep);
    draft.listenToArrivals(() => {
      this.text = '';
    });
  }

  /** Hands it over to a command, such as a comment. What is written meanwhile is the next one. */
  async send<Result>(run: (text: string, form: Form | undefined) => Promise<Result>): Promise<Result> {
    let sending!: Promise<Result>;
    await this.handOver(async (text) => {
      // Or it would stand here again, should it turn out later that it has arrived.
      const draft = await waitAtMost(longestReadingMs, this.draft);
      sending = run(text, draft && { id: draft.id, version: draft.version });
      return sending.then(
        () => true,
        () => false,
      );
    });
    return sending;
  }

  /**
   * Empties the field and hands over what it held, without the space around it. `store` resolves to whether the text is
   * safe now; if not, it comes back. Stored under the id that comes with it, it doesn't stand in the field again should the
   * app be killed at that moment.
   */
  async handOver(store: (text: string, clientMessageId: string) => Promise<boolean>): Promise<void> {
    const text = this.#text.trim();
    if (!text) return;
    const id = this.#id;
    this.#id = this.#createId();
    const handedOver = { id, text, hasFailed: false };
    this.#handedOver = [...this.#handedOver, handedOver];
    this.text = '';
    handedOver.hasFailed = !(await store(text, id));
    this.#handedOver = this.#handedOver.filter((other) => other !== handedOver || other.hasFailed);
    this.#changes.emit();
    this.#takeBack();
  }

  /** What failed comes back together, or the last one would stand first; and not in the middle of a word. */
  #takeBack() {
    const failed = this.#handedOver;
    const [first] = failed;
    if (!first || this.#isComposing || failed.some(({ hasFailed }) => !hasFailed)) return;
    this.#handedOver = [];
    // As it was, it is still the same text.
    if (failed.length === 1 && this.#text === '') this.#id = first.id;
    this.text = textOf([...failed, this]);
  }

  focus(): void {
    this.#field?.focus();
  }

  /** For the field's `ref`. */
  readonly attach = (field: HTMLTextAreaElement) => {
    this.#fields = [...this.#fields, field];
    field.value = this.#text;
    field.setSelectionRange(this.#text.length, this.#text.length);
    return () => {
      this.#fields = this.#fields.filter((other) => other !== field);
      if (this.#field) this.#field.value = this.#text;
      this.composition.onCompositionEnd();
    };
  };

  /** For the field's `onInput`. */
  readonly changed = () => {
    this.#text = this.#field?.value ?? '';
    this.#noteChange();
  };

  /** For the field, too. */
  readonly composition = {
    onCompositionStart: () => {
      this.#isComposing = true;
    },
    onCompositionEnd: () => {
      this.#isComposing = false;
      this.#takeBack();
    },
  };

  #noteChange() {
    if (this.isBlank) this.#id = this.#createId();
    this.#changes.emit();
  }

  get #field() {
    return this.#fields.at(-1);
  }
}

interface TextKind {
  /** Makes the ids of the messages. */
  readonly createId?: () => string;
  /** Whether a message has this id, be it sent or still waiting for that. */
  readonly isWritten?: (ref: Ref, conversationId: string, id: string) => Promise<boolean>;
}

/** What somebody writes in each conversation. It waits there when they leave it, also when the app is killed. */
export const keptTexts = ({ createId, isWritten = async () => false }: TextKind = {}) =>
  family((conversationId: string) =>
    provider(
      'keptText',
      (ref) => {
        const text = new ChatTextController(createId);
        text.draft = keepOnDevice(ref, conversationId, text, (id) => isWritten(ref, conversationId, id));
        return text;
      },
      { keep: 'untilSignOut' },
    ),
  );

/** What somebody writes below a post, or to a feedback. */
export const replyTextProvider = keptTexts();

async function keepOnDevice(
  ref: Ref,
  conversationId: string,
  text: ChatTextController,
  isWritten: (id: string) => Promise<boolean>,
): Promise<Draft<Unsent> | undefined> {
  const drafts = ref.read(draftsProvider);
  if (!drafts) return undefined;
  const draft = await drafts.open({ kind: 'chat', about: conversationId }, nothing);
  const left = await unsentOf(draft.content.texts, isWritten);
  if (!ref.alive) return undefined;
  text.keepIn(draft, left);
  return draft;
}

const nothing: Unsent = { texts: [] };

/** What was written before the app was killed, but for what it could still store as a message. */
async function unsentOf(
  stored: unknown,
  isWritten: (id: string) => Promise<boolean>,
): Promise<readonly WrittenText[]> {
  const texts = whereReadable(list(WrittenText)).fromJson(stored) ?? [];
  const areWritten = await Promise.all(
    texts.map(async ({ id }) => id !== undefined && (await isWritten(id).catch(() => false))),
  );
  return texts.filter((_, place) => !areWritten[place]);
}

/** Several texts as one that can be written on. */
const textOf = (texts: readonly { readonly text: string }[]) =>
  texts
    .map(({ text }) => text)
    .filter(Boolean)
    .join('\n');

const characters = new Intl.Segmenter('zh');

/** An emoji may be put together of many code points, a family of people for instance. */
function startOfCharacterBefore(text: string, position: number): number {
  return [...characters.segment(text.slice(0, position))].at(-1)?.index ?? 0;
}
