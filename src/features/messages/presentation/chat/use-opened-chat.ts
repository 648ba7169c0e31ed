/*
 * Assembles the object that an open chat shares with its parts through the context. It joins the
 * conversation as it was opened with the newer name and picture from the conversation list, the
 * app mode and the user's own avatar. The object keeps its identity until one of these changes.
 * The handlers for pictures and long presses are kept from the first render and read the current
 * state when they are called.
 */
import { useMemo, useState } from 'react';
import type { ConversationModel } from '#api/conversations-models.ts';
import { appModeProvider } from '#features/app-mode/providers.ts';
import { postsEnabledProvider } from '#features/client-features/providers.ts';
import { openAccountHome } from '#features/content/routes.ts';
import { accountProfileProvider } from '#features/profile/providers.ts';
import { useRoute } from '#runtime/navigation/index.ts';
import { type NotifierProvider, useProviders, useValue } from '#runtime/providers/index.ts';
import { useChatImageActions } from '#shared/presentation/use-chat-image-actions.ts';
import { CorvaneImageViewer } from '#shared/ui/gallery/corvane-image-viewer.tsx';
import type { ChatDisplay } from '../../application/chat-display.ts';
import { chatMediaProvider } from '../../application/chat-media.ts';
import { conversationsProvider } from '../../application/conversations-controller.ts';
import { isOriginal } from '../../domain/chat-entries.ts';
import type { OpenChat } from './chat-context.ts';
import { useMessageActions } from './use-message-actions.ts';

/** One object for as long as nothing in it changes: with another one all messages are drawn again. */
export function useOpenedChat(
  { id, counterpart: opened }: ConversationModel,
  displayProvider: NotifierProvider<ChatDisplay>,
): OpenChat {
  const route = useRoute();
  // Counts as a customer until the stored mode has loaded.
  const mode = useValue(appModeProvider).value ?? 'customer';
  const ownAvatarUrl = useValue(accountProfileProvider, ({ value }) => value?.avatarUrl);
  const arePostsEnabled = useValue(postsEnabledProvider);
  // What the list knows is newer than the conversation that was tapped, and changes with every message.
  const displayName = useNewest(id, 'displayName') ?? opened.displayName;
  const avatarUrl = useNewest(id, 'avatarUrl') ?? opened.avatarUrl;
  const openPictures = usePictures(id, displayProvider);
  const showActions = useMessageActions();
  // They stay good: all that they use stays the same while the chat is open.
  const [actions] = useState({ openPictures, showActions });

  // The counterpart is built inside the memo, since a copy made at each render would defeat it.
  // Everything read in here has to be in the dependency list, or the chat would go on showing old
  // values.
  return useMemo(() => {
    const counterpart = { ...opened, displayName, avatarUrl };
    return {
      conversationId: id,
      counterpart,
      mode,
      ownAvatarUrl,
      openCounterpart:
        arePostsEnabled && opened.isWorker ? () => void openAccountHome(route, counterpart) : undefined,
      ...actions,
    };
  }, [id, opened, displayName, avatarUrl, mode, ownAvatarUrl, arePostsEnabled, route, actions]);
}

/**
 * Picks a single fact and not the whole item. An equal string leaves the memo above untouched,
 * even when the list was loaded again and holds new objects.
 */
const useNewest = (conversationId: string, fact: 'displayName' | 'avatarUrl') =>
  useValue(
    conversationsProvider,
    ({ value }) => value?.items.find(({ id }) => id === conversationId)?.counterpart[fact],
  );

function usePictures(conversationId: string, displayProvider: NotifierProvider<ChatDisplay>) {
  const providers = useProviders();
  const route = useRoute();
  const showImageActions = useChatImageActions();
  return (messageId: string) => {
    // Read at the tap, so the gallery holds the pictures on display at that moment although this
    // function dates from the first render. Pictures for which isOriginal holds are left out.
    const pictures = providers
      .read(displayProvider)
      .entries.flatMap((entry) =>
        entry.kind === 'message' && entry.message.type === 'IMAGE' && !isOriginal(entry.message)
          ? [entry.message]
          : [],
      );
    const media = providers.read(chatMediaProvider(conversationId));
    // One loader for each picture, in the order of the list, so that an index in the viewer fits
    // both arrays.
    const loaders = pictures.map((message) => () => media.image(message));
    // With four pictures and the third one tapped this is 2. A picture that isn't among them gives
    // -1, which becomes 0 below and opens the first.
    const opened = pictures.findIndex(({ id }) => id === messageId);
    void CorvaneImageViewer.showMemoryGallery(route, loaders, Math.max(opened, 0), {
      onImageLongPress(index, viewer) {
        const load = loaders[index];
        // No removal is passed here, unlike for a long press in the list, so the viewer doesn't
        // offer to delete the message.
        if (load) void showImageActions(viewer, load);
      },
    });
  };
}
