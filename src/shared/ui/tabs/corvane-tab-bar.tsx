import { clsx } from 'clsx';
import { type ReactNode, useEffect, useEffectEvent, useRef } from 'react';
import { CorvanePressable } from '../buttons/corvane-pressable.tsx';
import styles from './corvane-tab-bar.module.css';
import { type TabController, useSelectedTab } from './tab-controller.ts';

interface CorvaneTabBarProps {
  tabs: TabController;
  labels: readonly ReactNode[];
  /** Small labels leave room for more tabs. */
  size?: 'medium' | 'small';
  /** Keeps the first tab in sight, on frosted glass beneath which the others scroll away. */
  pinsFirst?: boolean;
  /** The line is as wide as the label above it unless given. */
  lineWidth?: number;
  className?: string;
  testId?: string;
}

/** The tabs of a page, with a line below the selected one that follows the finger from page to page. */
export function CorvaneTabBar({
  tabs,
  labels,
  size = 'medium',
  pinsFirst = false,
  lineWidth,
  className,
  testId,
}: CorvaneTabBarProps) {
  const bar = useRef<HTMLDivElement>(null);
  const line = useRef<HTMLDivElement>(null);
  const selected = useSelectedTab(tabs);

  useEffect(() => {
    const view = bar.current;
    if (!view || !line.current) return;
    const draw = drawLine.bind(undefined, tabs, view, line.current, lineWidth);
    // Labels change their width with the text size, and tabs with that of the screen.
    const widths = new ResizeObserver(draw);
    for (const tab of view.querySelectorAll('[role=tab]')) widths.observe(tab);
    const stop = tabs.subscribe(draw);
    // A pinned tab takes its line along.
    if (pinsFirst) view.addEventListener('scroll', draw, { passive: true });
    return () => {
      stop();
      widths.disconnect();
      view.removeEventListener('scroll', draw);
    };
  });

  const centred = useRef<{ tab: number; barWidth: number }>(null);
  const centreSelected = useEffectEvent(() => {
    const view = bar.current;
    const allTabs = view?.querySelectorAll<HTMLElement>('[role=tab]');
    const tab = allTabs?.[selected];
    if (!view || !tab) return;
    const before = centred.current;
    // Labels that grow, by a number for example, push the tab away.
    if (before?.tab === selected && before.barWidth === view.scrollWidth) return;
    centred.current = { tab: selected, barWidth: view.scrollWidth };
    if (pinsFirst && selected === 0) return;
    const pinnedWidth = pinsFirst ? (allTabs[0]?.offsetWidth ?? 0) : 0;
    view.scrollTo({
      left: tab.offsetLeft + (tab.offsetWidth - view.clientWidth - pinnedWidth) / 2,
      behavior: before ? 'smooth' : 'instant',
    });
  });
  useEffect(() => centreSelected());
  useEffect(() => {
    // A phone that is turned or folded.
    const width = new ResizeObserver(() => centreSelected());
    if (bar.current) width.observe(bar.current);
    return () => width.disconnect();
  }, []);

  return (
    <div
      ref={bar}
      className={clsx(styles.bar, size === 'small' && styles.small, pinsFirst && styles.pinsFirst, className)}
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
function drawLine(tabs: TabController, bar: HTMLElement, line: HTMLElement, fixedWidth?: number) {
  const { position } = tabs.state;
  const from = labelPlace(bar, Math.floor(position));
  const to = labelPlace(bar, Math.ceil(position)) ?? from;
  if (!from || !to) return;
  const between = (start: number, end: number) => start + (end - start) * (position % 1);
  const width = fixedWidth ?? between(from.width, to.width);
  const left = between(from.center, to.center) - width / 2;
  line.style.transform = `translateX(${left}px) scaleX(${width / 100})`;
}

function labelPlace(bar: HTMLElement, index: number) {
  const tab = bar.querySelectorAll<HTMLElement>('[role=tab]')[index];
  const label = tab?.querySelector('span');
  if (!tab || !label) return undefined;
  const width = label.offsetWidth;
  return { center: tab.offsetLeft + label.offsetLeft + width / 2, width };
}
