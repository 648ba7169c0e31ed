import { networkRecoveryEventsProvider } from '#core/network/network-recovery.ts';
import { neverOpened, openedLater } from '#core/session/opened-later.ts';
import { signOutStepsProvider } from '#core/session/sign-out.ts';
import { whileSignedIn } from '#core/session/while-signed-in.ts';
import type { RemoteSupportChatRepository } from '#features/support-chat/data/remote-support-chat-repository.ts';
import { supportChatRepositoryProvider, supportSummaryProvider } from '#features/support-chat/providers.ts';
import { fetchedAhead } from '#runtime/fetch-ahead.ts';
import { type Binding, fillWith, overrideWith, type Ref } from '#runtime/providers/index.ts';
import {
  customerRefreshesProvider,
  unsentMessagesProvider,
  workerRefreshesProvider,
} from '#shared/application/feature-slots.ts';
import { accountChat } from './account-chat.ts';
import type { Network } from './network-bindings.ts';

/** The start has other things to do. */
const delayAfterStartMs = 3_000;

const nobodysChat = neverOpened<RemoteSupportChatRepository>();

/** The chat with the staff of the platform. */
export function supportBindings(network: Network): readonly Binding[] {
  const load = fetchedAhead(() => import('#features/support-chat/data/open-support-chat.ts'));
  const chat = whileSignedIn('accountSupportChat', (accountId, ref) => {
    const parts = accountChat(ref, accountId, network);
    return openedLater(load, ({ openSupportChat }) => openSupportChat(parts));
  });
  const sendLeft = (ref: Ref) => {
    const send = async () =>
      ref
        .read(chat)
        ?.sendLeft()
        .catch(() => undefined);
    const later = setTimeout(() => {
      void send();
      ref.onDispose(ref.read(networkRecoveryEventsProvider)(send));
    }, delayAfterStartMs);
    ref.onDispose(() => clearTimeout(later));
  };
  const renewSummary = (ref: Ref) => () => {
    if (ref.exists(supportSummaryProvider)) ref.invalidate(supportSummaryProvider);
  };
  return [
    overrideWith(supportChatRepositoryProvider, (ref) => ref.watch(chat) ?? nobodysChat),
    fillWith(unsentMessagesProvider, (ref) => async () => (await ref.read(chat)?.hasUnsent()) ?? false),
    fillWith(customerRefreshesProvider, (ref) => {
      sendLeft(ref);
      const renew = renewSummary(ref);
      return { resume: renew, tabs: { messages: renew, profile: renew } };
    }),
    fillWith(workerRefreshesProvider, (ref) => {
      sendLeft(ref);
      return { resume: renewSummary(ref) };
    }),
    fillWith(signOutStepsProvider, () => ({
      loadCode: load,
      clearAccount: async (accountId) => (await load()).removeSupportChatOf(accountId),
    })),
  ];
}
