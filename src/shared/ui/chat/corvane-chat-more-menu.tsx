import { useRef } from 'react';
import { type Navigator, useNavigator, useRoute } from '#runtime/navigation/index.ts';
import { CorvaneIconButton } from '../buttons/corvane-icon-button.tsx';
import { CorvanePressable } from '../buttons/corvane-pressable.tsx';
import { CorvaneIcon } from '../icons/corvane-icon.tsx';
import type { IconName } from '../icons/icon-shapes.ts';
import type { Color } from '../theme/color.ts';
import styles from './corvane-chat-more-menu.module.css';

export interface CorvaneChatMenuAction {
  readonly label: string;
  readonly icon: IconName;
  /** Without it the row is disabled. */
  readonly onPressed?: (() => void) | undefined;
}

interface CorvaneChatMoreMenuProps {
  actions: readonly CorvaneChatMenuAction[];
  /** What the actions are about: "更多操作". */
  tooltip: string;
  iconColor?: Color;
  testId?: string;
}

/** The button at the end of an app bar that opens a dark menu below itself. */
export function CorvaneChatMoreMenu({ actions, tooltip, iconColor, testId }: CorvaneChatMoreMenuProps) {
  const navigator = useNavigator();
  const anchor = useRef<HTMLSpanElement>(null);
  return (
    <span ref={anchor} className={styles.anchor}>
      <CorvaneIconButton
        icon="more"
        color={iconColor}
        semanticLabel={tooltip}
        onPressed={() => {
          if (anchor.current) void openMenu(navigator, anchor.current, { actions, label: tooltip });
        }}
        testId={testId}
      />
    </span>
  );
}

interface MenuContent {
  readonly actions: readonly CorvaneChatMenuAction[];
  readonly label: string;
}

async function openMenu(navigator: Navigator, anchor: HTMLElement, { actions, label }: MenuContent) {
  const { bottom, right } = anchor.getBoundingClientRect();
  const chosen = await navigator.push<CorvaneChatMenuAction>(
    <Menu actions={actions} top={bottom} right={innerWidth - right} />,
    { kind: 'menu', name: 'more', label },
  );
  chosen?.onPressed?.();
}

function Menu({
  actions,
  top,
  right,
}: {
  actions: readonly CorvaneChatMenuAction[];
  top: number;
  right: number;
}) {
  const route = useRoute<CorvaneChatMenuAction>();
  return (
    <div className={styles.menu} style={{ top, right }} role="menu">
      {actions.map((action) => (
        <CorvanePressable
          key={action.label}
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
