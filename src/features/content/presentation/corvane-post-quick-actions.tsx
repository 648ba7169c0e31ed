import { clsx } from 'clsx';
import { type ReactNode, useEffect, useRef, useState } from 'react';
import { CorvanePressable } from '#shared/ui/buttons/corvane-pressable.tsx';
import { CorvaneIcon } from '#shared/ui/icons/corvane-icon.tsx';
import type { IconName } from '#shared/ui/icons/icon-shapes.ts';
import { CorvaneCircularProgress } from '#shared/ui/states/corvane-circular-progress.tsx';
import styles from './corvane-post-quick-actions.module.css';

interface CorvanePostQuickActionsProps {
  /** At the start of the row: when it was posted. */
  label: ReactNode;
  /** `CorvanePostQuickAction`s; they come into being with the first tap on the button. */
  actions?: ReactNode;
  /** One of them is being carried out, though the panel has closed. */
  isBusy?: boolean;
  testId?: string;
}

/** The row below a post. Its button uncovers what can be done with the post, until a tap or a scroll. */
export function CorvanePostQuickActions({
  label,
  actions,
  isBusy = false,
  testId,
}: CorvanePostQuickActionsProps) {
  const row = useRef<HTMLDivElement>(null);
  const [isOpen, setOpen] = useState<boolean>();

  useEffect(() => {
    if (!isOpen) return;
    const listening = new AbortController();
    const options = { capture: true, passive: true, signal: listening.signal };
    document.addEventListener('scroll', () => setOpen(false), options);
    document.addEventListener(
      'pointerdown',
      ({ target }) => !row.current?.contains(target as Node) && setOpen(false),
      options,
    );
    return () => listening.abort();
  }, [isOpen]);

  return (
    <div ref={row} className={styles.row} data-testid={testId}>
      <span className={styles.label}>{label}</span>
      {actions && (
        <>
          {/* biome-ignore lint/a11y/noStaticElementInteractions: it closes with whatever button inside was pressed */}
          {/* biome-ignore lint/a11y/useKeyWithClickEvents: so it does by keyboard */}
          <div
            className={clsx(styles.panel, isOpen && styles.open)}
            data-text-scale="capped"
            inert={!isOpen}
            onClick={() => setOpen(false)}
          >
            {isOpen !== undefined && actions}
          </div>
          <CorvanePressable
            className={styles.more}
            semanticLabel={isOpen ? '收起互动操作' : '展开互动操作'}
            aria-expanded={isOpen === true}
            onPressed={() => setOpen(!isOpen)}
          >
            {isBusy ? (
              <CorvaneCircularProgress size={16} strokeWidth={2} color="currentColor" />
            ) : (
              <CorvaneIcon icon="more" size={20} />
            )}
          </CorvanePressable>
        </>
      )}
    </div>
  );
}

interface CorvanePostQuickActionProps {
  icon: IconName;
  label: string;
  /** What is read aloud: "点赞 12". */
  semanticLabel: string;
  isBusy?: boolean;
  /** Without it the action can't be chosen now. */
  onPressed: (() => void) | undefined;
}

export const CorvanePostQuickAction = ({
  icon,
  label,
  semanticLabel,
  isBusy = false,
  onPressed,
}: CorvanePostQuickActionProps) => (
  <CorvanePressable
    className={styles.action}
    semanticLabel={semanticLabel}
    onPressed={isBusy ? undefined : onPressed}
  >
    {isBusy ? (
      <CorvaneCircularProgress size={16} strokeWidth={2} color="currentColor" />
    ) : (
      <CorvaneIcon icon={icon} size={20} />
    )}
    {label}
  </CorvanePressable>
);
