import { authProvider } from '#features/auth/providers.ts';
import { chatUnreadCountProvider } from '#features/messages/providers.ts';
import {
  pushNotificationEventsProvider,
  pushRegistrationLifecycleProvider,
} from '#features/push/providers.ts';
import { supportUnreadCountProvider } from '#features/support-chat/providers.ts';
import { pageDrawn } from '#runtime/frames.ts';
import { provider } from '#runtime/providers/index.ts';

/** While it is in use, the number on the launcher's icon follows what the signed-in person hasn't read. */
export const badgeUpkeepProvider = provider('badgeUpkeep', (ref) => {
  if (!ref.watch(authProvider, ({ session }) => session)) return;
  const push = ref.read(pushRegistrationLifecycleProvider);
  // Whoever looks at the app sees the message itself first.
  const sync = () =>
    void pageDrawn()
      .then(() => push.syncBadge())
      .catch((error) => console.warn('The badge stays as it was', error));
  ref.listen(chatUnreadCountProvider, sync);
  ref.listen(supportUnreadCountProvider, sync);
  ref.onDispose(
    ref.read(pushNotificationEventsProvider)(({ type }) => {
      if (type === 'SUPPORT_MESSAGE') sync();
    }),
  );
});
