import { useRoute } from '#runtime/navigation/index.ts';
import { CorvaneToast } from '../toast/corvane-toast.ts';

/** Tells why something couldn't be handed over to a chat's store. Whoever has left the chat reads what it is about. */
export function useUnsentNotice() {
  const route = useRoute();
  return (reason: string) => CorvaneToast.info(route.isOpen() ? reason : '消息未发送，请返回聊天重新发送');
}
