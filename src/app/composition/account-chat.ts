import { chatMessageAlertCoordinatorProvider } from '#core/alerts/chat-message-alerts.ts';
import { messageSoundsProvider } from '#core/alerts/message-sounds.ts';
import { authorizedAs } from '#core/session/authorized-access-token.ts';
import { lifecycle } from '#runtime/lifecycle.ts';
import type { Ref } from '#runtime/providers/index.ts';
import { announce } from '#shared/ui/announcements/announce.ts';
import type { Network } from './network-bindings.ts';

/** What every chat of an account needs, with people and with the staff: it sends as this account only, and alerts. */
export function accountChat(ref: Ref, accountId: string, { endpoint, accessTokens, sessions }: Network) {
  const alerts = ref.read(chatMessageAlertCoordinatorProvider);
  return {
    accountId,
    endpoint,
    authorized: authorizedAs(
      accountId,
      accessTokens.authorized,
      async () => (await sessions.read())?.accountId,
    ),
    sounds: ref.read(messageSoundsProvider),
    sayUnsent: (content: string) => announce(`没有发出：${content}`),
    isForeground: () => lifecycle.state === 'resumed',
    claimAlert: (messageId: string) => alerts.claimMessageAlert(messageId),
  };
}
