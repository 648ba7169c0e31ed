import { clsx } from 'clsx';
import { type ReactNode, useEffect, useRef } from 'react';
import { CorvanePressable } from '../buttons/corvane-pressable.tsx';
import styles from './corvane-tab-bar.module.css';
import { type TabController, useSelectedTab } from './tab-controller.ts';

interface CorvaneTabBarProps {
  tabs: TabController;
  labels: readonly ReactNode[];
  /** Small labels leave room for more tabs. */
  size?: 'medium' | 'small';
  className?: string;
  testId?: string;
}

/** The tabs of a page, with a line below the selected one that follows the finger from page to page. */
export function CorvaneTabBar({ tabs, labels, size = 'medium', className, testId }: CorvaneTabBarProps) {
  const bar = useRef<HTMLDivElement>(null);
  const line = useRef<HTMLDivElement>(null);
  const selected = useSelectedTab(tabs);

  useEffect(() => {
    if (!bar.current || !line.current) return;
    const draw = drawLine.bind(undefined, tabs, bar.current, line.current);
    // Labels change their width with the text size, and tabs with that of the screen.
    const widths = new ResizeObserver(draw);
    for (const tab of bar.current.querySelectorAll('[role=tab]')) widths.observe(tab);
    const stop = tabs.subscribe(draw);
    return () => {
      stop();
      widths.disconnect();
    };
  });

  const wasShown = useRef(false);
  useEffect(() => {
    const view = bar.current;
    const tab = view?.querySelectorAll<HTMLElement>('[role=tab]')[selected];
    if (!view || !tab) return;
    view.scrollTo({
      left: tab.offsetLeft + (tab.offsetWidth - view.clientWidth) / 2,
      behavior: wasShown.current ? 'smooth' : 'instant',
    });
    wasShown.current = true;
  }, [selected]);

  return (
    <div
      ref={bar}
      className={clsx(styles.bar, size === 'small' && styles.small, className)}
      role="tablist"
      data-testid={testId}
    >
      {labels.map((label, tab) => (
        <CorvanePressable
          // biome-ignore lint/suspicious/noArrayIndexKey: the place of a label says which tab it belongs to
          key={tab}
          className={styles.tab}
          onPressed={() => tabs.select(tab)}
          role="tab"
          aria-selected={tab === selected}
        >
          <span className={styles.label} data-label={typeof label === 'string' ? label : undefined}>
            {label}
          </span>
        </CorvanePressable>
      ))}
      <div ref={line} className={styles.line} />
    </div>
  );
}

/** Puts the line below the label of the selected tab, or as far between two labels as the pages have moved. */
function drawLine(tabs: TabController, bar: HTMLElement, line: HTMLElement) {
  const { position } = tabs.state;
  const from = labelPlace(bar, Math.floor(position));
  const to = labelPlace(bar, Math.ceil(position)) ?? from;
  if (!from || !to) return;
  const between = (start: number, end: number) => start + (end - start) * (position % 1);
  const width = between(from.width, to.width);
  line.style.transform = `translateX(${between(from.left, to.left)}px) scaleX(${width / 100})`;
}

function labelPlace(bar: HTMLElement, index: number) {
  const tab = bar.querySelectorAll<HTMLElement>('[role=tab]')[index];
  const label = tab?.querySelector('span');
  return tab && label && { left: tab.offsetLeft + label.offsetLeft, width: label.offsetWidth };
}
