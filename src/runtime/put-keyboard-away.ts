/** Takes the focus from a text field. Who drags a page, `onTouchMove`, wants to read it and not to type. */
export function putKeyboardAway() {
  const focused = document.activeElement;
  if (focused instanceof HTMLInputElement || focused instanceof HTMLTextAreaElement) focused.blur();
}
