import type { Navigator } from '#runtime/navigation/index.ts';
import { showCorvaneCupertinoActionSheet } from '#shared/ui/dialogs/show-corvane-cupertino-action-sheet.tsx';

/** Asks before a message of a chat is removed from this device. */
export const confirmChatMessageRemoval = (navigator: Navigator) =>
  showCorvaneCupertinoActionSheet(navigator, [{ value: true, label: '删除消息', destructive: true }], {
    title: '删除这条消息？',
  });
