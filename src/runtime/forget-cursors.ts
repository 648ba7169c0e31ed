/**
 * A click leaves a cursor behind, also where nothing can be marked. The browser looks through the whole page for the
 * nearest place to put it, with every picture: scrolling a long list costs six times as much then.
 */
export function forgetCursors() {
  const forget = () => {
    const selection = getSelection();
    const isTyping = document.activeElement?.matches('input, textarea');
    if (selection?.type !== 'Range' && !isTyping) selection?.removeAllRanges();
  };
  document.addEventListener('click', forget, { capture: true });
}
