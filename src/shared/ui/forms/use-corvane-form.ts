import { useState } from 'react';
import { smoothly } from '#runtime/gestures/less-motion.ts';

/** One field's part in its form. */
interface FormMember {
  /** Shows the field's message, if there is one. Answers whether there is none. */
  check(): boolean;
  reset(): void;
}

/** What a screen says to its form: `form.validate()` before it saves, `form.reset()` to begin again. */
export class CorvaneFormHandle {
  /** Where the fields are. */
  element: HTMLElement | null = null;
  readonly #members = new Set<FormMember>();

  /** Shows the message of every field that has one, and goes to the first. Answers whether there is none. */
  validate(): boolean {
    const isRight = [...this.#members].map((member) => member.check()).every(Boolean);
    // The messages are drawn by then.
    if (!isRight) requestAnimationFrame(() => this.#showFirstMessage());
    return isRight;
  }

  /** Puts every field back to what it showed first. */
  reset(): void {
    for (const member of this.#members) member.reset();
  }

  /** For the fields inside. Returns the function that leaves again. */
  join(member: FormMember): () => void {
    this.#members.add(member);
    return () => this.#members.delete(member);
  }

  #showFirstMessage() {
    const message = this.element?.querySelector('[role="alert"]');
    if (!message) return;
    const { top, bottom } = message.getBoundingClientRect();
    const barHeight = 96;
    const isSeen = top > barHeight && bottom < innerHeight - barHeight;
    if (!isSeen) message.scrollIntoView({ block: 'center', behavior: smoothly() });
  }
}

/**
 * The handle of one `<CorvaneForm>`:
 *
 * ```tsx
 * const form = useCorvaneForm();
 * const save = () => form.validate() && onSave({ name });
 * return (
 *   <CorvaneForm form={form}>
 *     <CorvaneFormInputCell label="姓名" value={name} onChanged={setName} validator={nameError} />
 *   </CorvaneForm>
 * );
 * ```
 */
export const useCorvaneForm = () => useState(() => new CorvaneFormHandle())[0];
