import { useChatWith } from '#features/messages/views.ts';
import { showOrderFailure } from '#features/orders/views.ts';

/** Opens the chat with the other side of an order; nothing where there is none to be had. */
export const useOrderChat = (accountId: string | undefined) => useChatWith(accountId, showOrderFailure)?.open;
