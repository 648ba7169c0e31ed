/*
 * Runs the customer app with two more slots filled: an extra tab and the target that conversation
 * notifications lead to. Following such a target pushes a plain chat page, which reports itself as
 * visible for as long as it is mounted.
 */
import '#shared/ui/theme/theme.css';
import { useEffect } from 'react';
import { createRoot } from 'react-dom/client';
import { bindingsFor } from '#app/composition/index.ts';
import { CustomerApp } from '#app/customer-app.tsx';
import { visibleConversationObserverProvider } from '#core/alerts/visible-conversation-observer.ts';
import { AppConfig } from '#core/config/app-config.ts';
import { followSurroundings } from '#platform/host/surroundings-style.ts';
import { useRoute } from '#runtime/navigation/index.ts';
import { Container, fill, ProviderScope, useProviders } from '#runtime/providers/index.ts';
import { customerLaterTabsProvider, notificationTargetsProvider } from '#shared/application/feature-slots.ts';
import { CorvaneAppBar } from '#shared/ui/bars/corvane-app-bar.tsx';
import { CorvanePage } from '#shared/ui/bars/corvane-page.tsx';

// The whole application, with plain pages for the posts and for the chats that notifications open: push something and see
// where it leads.

function Chat({ conversationId }: { conversationId: string }) {
  const route = useRoute();
  const visible = useProviders().read(visibleConversationObserverProvider);
  useEffect(() => {
    visible.registerChatRoute(route, conversationId);
    // Withdraws the same route that was registered. When the conversation changes, React runs this
    // for the old one before it registers the new one.
    return () => visible.unregisterChatRoute(route);
  }, [visible, route, conversationId]);
  return <CorvanePage appBar={<CorvaneAppBar title={`会话 ${conversationId}`} />}>{null}</CorvanePage>;
}

const container = new Container([
  ...bindingsFor(AppConfig.fromEnvironment()),
  fill(customerLaterTabsProvider, {
    id: 'discover',
    page: <CorvanePage appBar={<CorvaneAppBar title="发现" />}>{null}</CorvanePage>,
  }),
  fill(notificationTargetsProvider, {
    // Works in two steps: the id resolves to a function, and the page is pushed only when that
    // function gets a navigator.
    conversation: async (conversationId) => (navigator) =>
      navigator.push(<Chat conversationId={conversationId} />),
  }),
]);

// Holds back the first render until this has resolved.
await followSurroundings();
createRoot(document.getElementById('root') as HTMLElement).render(
  <ProviderScope container={container}>
    <CustomerApp />
  </ProviderScope>,
);
