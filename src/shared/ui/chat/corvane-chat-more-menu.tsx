/*
 * Puts a button on the page that opens a menu as a route of its own, and runs the chosen action
 * once that route has closed. The pushed element keeps the props it was created with, so the
 * actions travel through a `MenuActions` holder, which the button fills and the menu subscribes
 * to. The menu itself runs nothing: it closes its route with the tapped action as the result.
 */
import { useEffect, useRef, useState } from 'react';
import { useRoute } from '#runtime/navigation/index.ts';
import { StateHolder, useStateOf } from '#runtime/state-holder.ts';
import { CorvaneIconButton } from '../buttons/corvane-icon-button.tsx';
import { CorvanePressable } from '../buttons/corvane-pressable.tsx';
import { CorvaneIcon } from '../icons/corvane-icon.tsx';
import type { IconName } from '../icons/icon-shapes.ts';
import type { Color } from '../theme/color.ts';
import styles from './corvane-chat-more-menu.module.css';

export interface CorvaneChatMenuAction {
  readonly label: string;
  /**
   * Also the row's React key, so two actions in one menu must not share an icon.
   */
  readonly icon: IconName;
  /** Without it the row is disabled. */
  readonly onPressed?: (() => void) | undefined;
}

interface CorvaneChatMoreMenuProps {
  actions: readonly CorvaneChatMenuAction[];
  /** What the actions are about: "更多操作". */
  tooltip: string;
  iconColor?: Color;
  onOpened?: () => void;
  testId?: string;
}

/** An open menu shows what the actions are now, not what they were when it opened. */
class MenuActions extends StateHolder<{ actions: readonly CorvaneChatMenuAction[] }> {
  show(actions: readonly CorvaneChatMenuAction[]) {
    this.update({ actions });
  }
}

/** The button at the end of an app bar that opens a dark menu below itself. */
export function CorvaneChatMoreMenu({
  actions,
  tooltip,
  iconColor,
  onOpened,
  testId,
}: CorvaneChatMoreMenuProps) {
  const route = useRoute();
  const anchor = useRef<HTMLSpanElement>(null);
  const [current] = useState(() => new MenuActions({ actions }));
  // Compares the array by identity, so a caller that builds a new one at each render updates the
  // holder each time.
  useEffect(() => current.show(actions), [current, actions]);

  const open = async () => {
    if (!anchor.current) return;
    // Measured once, at opening. CSS counts `right` from the right edge: in a window 390 wide, a
    // button that ends at 378 gives 12.
    const { bottom, right } = anchor.current.getBoundingClientRect();
    onOpened?.();
    const chosen = await route.push<CorvaneChatMenuAction>(
      <Menu current={current} top={bottom} right={innerWidth - right} />,
      { kind: 'menu', name: 'more', label: tooltip },
    );
    // A menu closed without a choice gives no action, and a disabled row has no callback; both end
    // here quietly.
    chosen?.onPressed?.();
  };
  return (
    <span ref={anchor} className={styles.anchor}>
      <CorvaneIconButton
        icon="more"
        color={iconColor}
        semanticLabel={tooltip}
        onPressed={() => void open()}
        testId={testId}
      />
    </span>
  );
}

function Menu({ current, top, right }: { current: MenuActions; top: number; right: number }) {
  const route = useRoute<CorvaneChatMenuAction>();
  const { actions } = useStateOf(current);
  return (
    <div className={styles.menu} style={{ top, right }} role="menu">
      {actions.map((action) => (
        <CorvanePressable
          key={action.icon}
          className={styles.action}
          role="menuitem"
          onPressed={action.onPressed && (() => route.close(action))}
        >
          <CorvaneIcon icon={action.icon} size={20} />
          {action.label}
        </CorvanePressable>
      ))}
    </div>
  );
}
