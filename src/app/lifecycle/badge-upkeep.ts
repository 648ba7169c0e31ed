import { authProvider } from '#features/auth/providers.ts';
import { chatUnreadCountProvider } from '#features/messages/providers.ts';
import {
  pushNotificationEventsProvider,
  pushRegistrationLifecycleProvider,
} from '#features/push/providers.ts';
import { supportUnreadCountProvider } from '#features/support-chat/providers.ts';
import { provider } from '#runtime/providers/index.ts';

/** A message that arrives in an open chat is unread only until it is drawn: the number counts once it rests. */
const restMs = 500;

/** While it is in use, the number on the launcher's icon follows what the signed-in person hasn't read. */
export const badgeUpkeepProvider = provider('badgeUpkeep', (ref) => {
  if (!ref.watch(authProvider, ({ session }) => session)) return;
  const push = ref.read(pushRegistrationLifecycleProvider);
  let rest: ReturnType<typeof setTimeout>;
  const sync = () => {
    clearTimeout(rest);
    rest = setTimeout(
      () => void push.syncBadge().catch((error) => console.warn('The badge stays as it was', error)),
      restMs,
    );
  };
  ref.onDispose(() => clearTimeout(rest));
  ref.listen(chatUnreadCountProvider, sync);
  ref.listen(supportUnreadCountProvider, sync);
  ref.onDispose(
    ref.read(pushNotificationEventsProvider)(({ type }) => {
      if (type === 'SUPPORT_MESSAGE') sync();
    }),
  );
});
