import { Broadcast } from '#runtime/broadcast.ts';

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
  #field: HTMLTextAreaElement | undefined;
  #text = '';
  /** What was handed over and isn't stored yet, oldest first. */
  #handedOver: readonly { readonly text: string; readonly hasFailed: boolean }[] = [];
  /** The letters of a word that is being put together, such as pinyin, are in the text already. */
  #isComposing = false;
  readonly #changes = new Broadcast();

  /** Calls the listener after every change, until the returned function is called. */
  readonly listen = this.#changes.listen;

  get text(): string {
    return this.#text;
  }

  set text(text: string) {
    this.#text = text;
    // That ends a composition, and no event says so.
    this.#isComposing = false;
    if (this.#field) this.#field.value = text;
    this.#changes.emit();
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

  /**
   * Empties the field and hands over what it held, without the space around it. `store` resolves to whether the text is
   * safe now; if not, it comes back.
   */
  async handOver(store: (text: string) => Promise<boolean>): Promise<void> {
    const text = this.#text.trim();
    if (!text) return;
    const handedOver = { text, hasFailed: false };
    this.#handedOver = [...this.#handedOver, handedOver];
    this.text = '';
    handedOver.hasFailed = !(await store(text));
    this.#handedOver = this.#handedOver.filter((other) => other !== handedOver || other.hasFailed);
    this.#takeBack();
  }

  /** What failed comes back together, or the last one would stand first; and not in the middle of a word. */
  #takeBack() {
    const failed = this.#handedOver;
    if (failed.length === 0 || this.#isComposing || failed.some(({ hasFailed }) => !hasFailed)) return;
    this.#handedOver = [];
    this.text = [...failed, this]
      .map(({ text }) => text)
      .filter(Boolean)
      .join('\n');
  }

  focus(): void {
    this.#field?.focus();
  }

  /** For the field's `ref`. */
  readonly attach = (field: HTMLTextAreaElement) => {
    this.#field = field;
    field.value = this.#text;
    field.setSelectionRange(this.#text.length, this.#text.length);
    return () => {
      this.#field = undefined;
      this.composition.onCompositionEnd();
    };
  };

  /** For the field's `onInput`. */
  readonly changed = () => {
    this.#text = this.#field?.value ?? '';
    this.#changes.emit();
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
}

const characters = new Intl.Segmenter('zh');

/** An emoji may be put together of many code points, a family of people for instance. */
function startOfCharacterBefore(text: string, position: number): number {
  return [...characters.segment(text.slice(0, position))].at(-1)?.index ?? 0;
}
