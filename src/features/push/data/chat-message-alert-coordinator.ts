import { type Host, host } from '#platform/host/index.ts';
import { provider } from '#runtime/providers/index.ts';
import { answerOr } from './answer-or.ts';

/** Keeps the app and the host from both making a sound for one chat message. */
export interface ChatMessageAlertCoordinator {
  /** Answers whether the app may alert for this message. */
  claimMessageAlert(messageId: string): Promise<boolean>;
  /** The person's wish, which the host follows too. */
  setIncomingSoundEnabled(enabled: boolean): Promise<void>;
}

const channel = 'cn.kestrafe.customer/apns_push';

export class MethodChannelChatMessageAlertCoordinator implements ChatMessageAlertCoordinator {
  private readonly host: Host;

  constructor(host: Host) {
    this.host = host;
  }

  async claimMessageAlert(messageId: string): Promise<boolean> {
    if (!messageId) return true;
    const claimed = await answerOr(true, this.host.invoke(channel, 'claimChatMessageAlert', { messageId }));
    return claimed ?? true;
  }

  async setIncomingSoundEnabled(enabled: boolean): Promise<void> {
    await answerOr(undefined, this.host.invoke(channel, 'setChatIncomingSoundEnabled', { enabled }));
  }
}

export const chatMessageAlertCoordinatorProvider = provider<ChatMessageAlertCoordinator>(
  'chatMessageAlertCoordinator',
  () => new MethodChannelChatMessageAlertCoordinator(host),
  { keep: true },
);
