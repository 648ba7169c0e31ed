import { type RefObject, useEffect, useRef } from 'react';

/** Keeps the field that is being typed in in view, also when the keyboard opens. For the part that scrolls. */
export function useTypingInView(): RefObject<HTMLElement | null> {
  const scrolling = useRef<HTMLElement>(null);
  useEffect(() => {
    const area = scrolling.current;
    if (!area) return;
    const showField = () => {
      const field = area.querySelector('input:focus, textarea:focus');
      field?.scrollIntoView({ block: 'nearest', behavior: 'smooth' });
    };
    const observer = new ResizeObserver(showField);
    observer.observe(area);
    area.addEventListener('focusin', showField);
    return () => {
      observer.disconnect();
      area.removeEventListener('focusin', showField);
    };
  }, []);
  return scrolling;
}
