import { useEffect } from 'react';
import { useRoute } from '#runtime/navigation/index.ts';
import { useProviders } from '#runtime/providers/index.ts';
import { visibleConversationObserverProvider } from './visible-conversation-observer.ts';

/** For the page of a chat: the phone alerts nobody to what they are reading. */
export function useVisibleConversation(conversationId: string) {
  const providers = useProviders();
  const route = useRoute();
  useEffect(() => {
    const observer = providers.read(visibleConversationObserverProvider);
    observer.registerChatRoute(route, conversationId);
    return () => observer.unregisterChatRoute(route);
  }, [providers, route, conversationId]);
}
