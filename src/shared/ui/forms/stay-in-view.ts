import { smoothly } from '#runtime/gestures/less-motion.ts';

/**
 * Scrolls a field into view now, and again whenever the room around it changes while it has the focus: the keyboard
 * comes up only after it was tapped.
 */
export function stayInView(field: HTMLElement): void {
  const room = new ResizeObserver(() => field.scrollIntoView({ block: 'nearest', behavior: smoothly() }));
  room.observe(scrollerOf(field));
  field.addEventListener('blur', () => room.disconnect(), { once: true });
}

function scrollerOf(element: HTMLElement): HTMLElement {
  const parent = element.parentElement;
  if (!parent || /auto|scroll/.test(getComputedStyle(parent).overflowY)) return parent ?? element;
  return scrollerOf(parent);
}
