import type { ConversationsRealtimeClient } from '#api/realtime/conversations-realtime-client.ts';
import { appModeProvider } from '#features/app-mode/providers.ts';
import { authProvider } from '#features/auth/providers.ts';
import { provider } from '#runtime/providers/index.ts';

type Connection = Pick<ConversationsRealtimeClient, 'connect' | 'disconnect'>;

export const noticeConnectionProvider = provider<Connection | undefined>('noticeConnection', () => undefined);

/**
 * While it is in use, the backend reports changed switches and a technician's approval. The notices come with the
 * conversations, which aren't connected while chats are switched off.
 */
export const accountNoticesProvider = provider('accountNotices', (ref) => {
  // A change of mode reconnects as well, which replaces a connection that has died unnoticed.
  ref.watch(appModeProvider, ({ value }) => value);
  const connection = ref.read(noticeConnectionProvider);
  if (!connection || !ref.watch(authProvider, ({ session }) => session)) return;
  // The connection fetches its tokens itself.
  connection.connect();
  ref.onDispose(() => connection.disconnect());
});
