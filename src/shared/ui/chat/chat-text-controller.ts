import { Broadcast } from '#runtime/broadcast.ts';

/**
 * The text that somebody writes in a chat. The field itself holds it while it shows, so that no letter waits for
 * React; this keeps it while the field gives way to the button for talking.
 *
 * ```tsx
 * const [controller] = useState(() => new ChatTextController());
 * <CorvaneChatComposer controller={controller} onSend={() => send(controller.take())} … />
 * ```
 */
export class ChatTextController {
  #field: HTMLTextAreaElement | null = null;
  #text = '';
  readonly #changes = new Broadcast();

  /** Calls the listener after every change, until the returned function is called. */
  readonly listen = this.#changes.listen;

  get text(): string {
    return this.#text;
  }

  set text(text: string) {
    this.#text = text;
    if (this.#field) this.#field.value = text;
    this.#changes.emit();
  }

  get isBlank(): boolean {
    return this.#text.trim() === '';
  }

  /** Empties the field and returns what it held, without the space around it. */
  take(): string {
    const text = this.#text.trim();
    this.text = '';
    return text;
  }

  focus(): void {
    this.#field?.focus();
  }

  /** For the field's `ref`. */
  readonly attach = (field: HTMLTextAreaElement | null) => {
    this.#field = field;
    if (field) field.value = this.#text;
  };

  /** The person has typed. */
  readonly changed = () => {
    this.#text = this.#field?.value ?? '';
    this.#changes.emit();
  };
}
