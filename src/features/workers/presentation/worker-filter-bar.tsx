/*
 * Shows three bar items above the results and opens a menu over them for sorting, service or
 * further filters. What is chosen lives in the `search` notifier; only the open menu and its
 * closing are kept here. Closing takes two steps: `isClosing` starts the animation, and its end
 * removes the panel. Each choice closes the menu, changes the search and then tells the caller, in
 * that order.
 */
import { clsx } from 'clsx';
import { type ReactNode, useState } from 'react';
import { useBackGuard } from '#runtime/navigation/index.ts';
import { type NotifierProvider, useProviders, useValue } from '#runtime/providers/index.ts';
import { CorvanePressable } from '#shared/ui/buttons/corvane-pressable.tsx';
import { CorvaneIcon } from '#shared/ui/icons/corvane-icon.tsx';
import { FitWidth } from '#shared/ui/text/fit-width.tsx';
import type { CustomerWorkerSearchController } from '../application/customer-worker-search.ts';
import styles from './worker-filter-bar.module.css';
import { AdvancedPanel, ServicePanel, SortPanel } from './worker-filter-panels.tsx';

type Menu = 'sort' | 'service' | 'advanced';

interface WorkerFilterBarProps {
  search: NotifierProvider<CustomerWorkerSearchController>;
  /** The person wants to see other technicians. */
  onChosen: () => void;
  /** Lies below the bar; the menus open over it. */
  children: ReactNode;
}

/** How the technicians are sorted and filtered, in three menus that open downwards. */
export function WorkerFilterBar({ search, onChosen, children }: WorkerFilterBarProps) {
  const providers = useProviders();
  const sort = useValue(search, (state) => state.sort);
  const service = useValue(search, (state) => state.service);
  const filters = useValue(search, (state) => state.filters);
  // Stays set while the menu closes, so that the panel is still drawn during its animation.
  const [menu, setMenu] = useState<Menu>();
  const [isClosing, setClosing] = useState(false);
  // A closing menu already counts as closed: the results stop being inert and Back is no longer
  // held up, before the panel has gone.
  const openMenu = isClosing ? undefined : menu;
  // Values are checked instead of keys, because choosing 不限 leaves a key behind with the value
  // undefined.
  const hasFilters = Object.values(filters).some((value) => value !== undefined);

  // Back closes the menu first.
  useBackGuard(() => {
    if (!openMenu) return true;
    setClosing(true);
    return false;
  });

  const toggle = (item: Menu) => {
    // With `sort` open, pressing `sort` starts closing it, while pressing `service` swaps the
    // panel at once. This is also where `isClosing` returns to false: it stays true after a menu
    // has gone, until the next one opens.
    setClosing(item === menu);
    setMenu(item);
  };
  const choose = (select: (controller: CustomerWorkerSearchController) => void) => {
    setClosing(true);
    select(providers.notifier(search));
    // Called even if the same option was chosen again, since nothing here compares it with the old
    // one.
    onChosen();
  };

  // Functions, so that only the open panel's element is created. A panel is mounted anew each time
  // it opens, which makes the advanced one start from the filters in force and drop an unconfirmed
  // draft.
  const panels: Record<Menu, () => ReactNode> = {
    sort: () => (
      <SortPanel selected={sort} onSelected={(next) => choose((controller) => controller.selectSort(next))} />
    ),
    service: () => (
      <ServicePanel
        selected={service}
        onSelected={(next) => choose((controller) => controller.selectService(next))}
      />
    ),
    advanced: () => (
      <AdvancedPanel
        selected={filters}
        onSelected={(next) => choose((controller) => controller.selectFilters(next))}
      />
    ),
  };
  // `isSet` means that something other than the default is chosen, independent of whether the menu
  // is open.
  const item = (id: Menu, label: string, isSet: boolean) => (
    <CorvanePressable
      className={styles.item}
      onPressed={() => toggle(id)}
      aria-expanded={openMenu === id}
      aria-pressed={isSet}
    >
      <FitWidth align="end">{label}</FitWidth>
      <CorvaneIcon icon="chevronDown" size={16} className={styles.arrow} />
      {id === 'advanced' && isSet && <span className={styles.dot} />}
    </CorvanePressable>
  );

  return (
    <>
      <div className={styles.bar}>
        {item('sort', sortLabels[sort], sort !== 'RECOMMENDED')}
        {item('service', '服务项目', service !== undefined)}
        {item('advanced', '全部筛选', hasFilters)}
      </div>
      <div className={styles.below}>
        <div className={styles.results} inert={openMenu !== undefined}>
          {children}
        </div>
        {menu && (
          <div className={clsx(styles.overlay, isClosing && styles.closing)}>
            <CorvanePressable
              className={styles.scrim}
              semanticLabel="关闭筛选"
              onPressed={() => setClosing(true)}
            />
            <div
              // Another menu unfolds from the start.
              key={menu}
              className={styles.panel}
              onAnimationEnd={({ target, currentTarget }) => {
                // Animation events bubble, so one from inside the panel must not remove it. The
                // panel's own opening animation ends here too, but with `isClosing` false.
                if (isClosing && target === currentTarget) setMenu(undefined);
              }}
            >
              {panels[menu]()}
            </div>
          </div>
        )}
      </div>
    </>
  );
}

/**
 * Kept apart from the rows in `SortPanel`, where `RECOMMENDED` has a different label. A new sort
 * needs an entry in both places.
 */
const sortLabels = { RECOMMENDED: '综合排序', DISTANCE: '距离最近', RATING: '评分最高' } as const;
