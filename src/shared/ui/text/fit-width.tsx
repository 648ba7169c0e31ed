import { clsx } from 'clsx';
import { type ReactNode, useEffect, useRef } from 'react';
import styles from './fit-width.module.css';

interface FitWidthProps {
  children: ReactNode;
  /** Where the content is in the room that it gets. */
  align?: 'start' | 'center' | 'end';
}

/** Keeps its content on one line, and draws it smaller where that is too wide. */
export function FitWidth({ children, align = 'start' }: FitWidthProps) {
  const content = useRef<HTMLSpanElement>(null);
  useEffect(() => (content.current ? watchFit(content.current) : undefined), []);
  return (
    <span className={clsx(styles.room, styles[align])}>
      <span ref={content} className={styles.content}>
        {children}
      </span>
    </span>
  );
}

/** One observer for all, since long lists hold many. It speaks before the first picture. */
let sizes: ResizeObserver | undefined;

function watchFit(content: HTMLElement) {
  const room = content.parentElement as HTMLElement;
  sizes ??= new ResizeObserver((changes) => fitAll(new Set(changes.map(({ target }) => contentOf(target)))));
  sizes.observe(content);
  sizes.observe(room);
  return () => {
    sizes?.unobserve(content);
    sizes?.unobserve(room);
  };
}

const contentOf = (element: Element) =>
  (element.classList.contains(styles.content as string) ? element : element.firstElementChild) as HTMLElement;

/** Measures all before it changes any, or each would be laid out again. */
function fitAll(contents: ReadonlySet<HTMLElement>) {
  const scales = [...contents].map((content) => {
    const room = content.parentElement?.clientWidth ?? 0;
    return { content, scale: Math.min(1, room / content.offsetWidth) };
  });
  for (const { content, scale } of scales) content.style.transform = scale < 1 ? `scale(${scale})` : '';
}
