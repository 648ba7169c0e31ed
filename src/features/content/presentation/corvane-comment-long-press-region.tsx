import type { ReactNode } from 'react';
import type { Navigator } from '#runtime/navigation/index.ts';
import { useAction } from '#shared/ui/buttons/use-action.ts';
import { showCorvaneCupertinoActionSheet } from '#shared/ui/dialogs/show-corvane-cupertino-action-sheet.tsx';
import styles from './corvane-comment-long-press-region.module.css';

interface CorvaneCommentLongPressRegionProps {
  children: ReactNode;
  /** Without it there is nothing to press. */
  onLongPress: (() => Promise<unknown>) | undefined;
  testId?: string;
}

/** A comment that answers to a long press, one at a time. */
export function CorvaneCommentLongPressRegion({
  children,
  onLongPress,
  testId,
}: CorvaneCommentLongPressRegionProps) {
  const { run } = useAction(async () => onLongPress?.());
  if (!onLongPress) return <div data-testid={testId}>{children}</div>;
  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: a comment is a text first of all
    <div
      className={styles.region}
      // The browser reports a long press as it reports a right click.
      onContextMenu={(event) => {
        event.preventDefault();
        void run();
      }}
      data-testid={testId}
    >
      {children}
    </div>
  );
}

/** Asks before a comment of one's own goes. */
export const confirmDeleteOwnPostComment = async (navigator: Navigator) =>
  (await showCorvaneCupertinoActionSheet(navigator, [{ value: true, label: '删除评论', destructive: true }], {
    title: '删除这条评论？',
  })) === true;
