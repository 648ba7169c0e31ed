function focusedTextField() {
  const focused = document.activeElement;
  return focused instanceof HTMLInputElement || focused instanceof HTMLTextAreaElement ? focused : undefined;
}

/** Takes the focus from a text field. Who drags a page, `onTouchMove`, wants to read it and not to type. */
export function putKeyboardAway() {
  focusedTextField()?.blur();
}

/** For what comes after an answer: whoever types somewhere else by then goes on there. */
export function focusUnlessTyping(field: HTMLElement | null) {
  if (!focusedTextField()) field?.focus();
}
