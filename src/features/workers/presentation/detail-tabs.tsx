/*
 * Draws the row of tabs with a line that moves to the selected one. It keeps no state: `selected`
 * and `arePinned` come from outside, and a press only reports its section through `onSelected`.
 */
import { clsx } from 'clsx';
import type { Ref } from 'react';
import { CorvanePressable } from '#shared/ui/buttons/corvane-pressable.tsx';
import styles from './detail-tabs.module.css';
import type { DetailSection } from './use-detail-scroll.ts';

/**
 * The Record type asks for a label for each section, so a new one doesn't compile without it.
 */
const labels: Record<DetailSection, string> = { services: '预定', reviews: '评价', works: '动态' };

interface DetailTabsProps {
  sections: readonly DetailSection[];
  selected: DetailSection;
  /** While the page passes beneath them. */
  arePinned: boolean;
  onSelected: (section: DetailSection) => void;
  ref: Ref<HTMLDivElement>;
}

/** Leads to the sections of a technician's page, and stays in sight above them. */
export function DetailTabs({ sections, selected, arePinned, onSelected, ref }: DetailTabsProps) {
  // The lane is one tab wide, so a shift by its own width moves it one tab: the third of three
  // sits at 200%. A selected section that isn't listed puts it at the first.
  const place = Math.max(0, sections.indexOf(selected));
  return (
    <div ref={ref} className={clsx(styles.tabs, arePinned && styles.pinned)} role="tablist">
      {sections.map((section) => (
        <CorvanePressable
          key={section}
          className={styles.tab}
          role="tab"
          aria-selected={section === selected}
          onPressed={() => onSelected(section)}
        >
          {labels[section]}
        </CorvanePressable>
      ))}
      <div
        className={styles.lane}
        style={{ width: `${100 / sections.length}%`, transform: `translateX(${place * 100}%)` }}
      >
        <div className={styles.line} />
      </div>
    </div>
  );
}
