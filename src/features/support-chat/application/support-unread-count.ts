import { signInProvider } from '#core/session/while-signed-in.ts';
import { pushNotificationEventsProvider } from '#features/push/providers.ts';
import { provider } from '#runtime/providers/index.ts';
import { supportSummaryProvider } from './support-chat.ts';

/** How many answers of the staff nobody has read yet. */
export const supportUnreadCountProvider = provider('supportUnreadCount', (ref) => {
  if (!ref.watch(signInProvider)) return 0;
  ref.onDispose(
    ref.read(pushNotificationEventsProvider)(({ type }) => {
      if (type === 'SUPPORT_MESSAGE') ref.invalidate(supportSummaryProvider);
    }),
  );
  return ref.watch(supportSummaryProvider, ({ value }) => value?.unreadCount ?? 0);
});
