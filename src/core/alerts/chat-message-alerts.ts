import { type Host, HostError, HostMethodMissing, host } from '#platform/host/index.ts';
import { lifecycle } from '#runtime/lifecycle.ts';
import { provider } from '#runtime/providers/index.ts';

const channel = 'cn.kestrafe.customer/apns_push';

/** Keeps the app and the host from both making a sound for one chat message. */
export interface ChatMessageAlertCoordinator {
  /** Returns whether the app may alert for this message. */
  claimMessageAlert(messageId: string): Promise<boolean>;
  /** The person's wish, which the host follows too. */
  setIncomingSoundEnabled(enabled: boolean): Promise<void>;
}

export class MethodChannelChatMessageAlertCoordinator implements ChatMessageAlertCoordinator {
  readonly #host: Host;

  constructor(host: Host) {
    this.#host = host;
  }

  async claimMessageAlert(messageId: string): Promise<boolean> {
    if (!messageId) return true;
    const claimed = await answerOr(true, this.#host.invoke(channel, 'claimChatMessageAlert', { messageId }));
    return claimed ?? true;
  }

  async setIncomingSoundEnabled(enabled: boolean): Promise<void> {
    await answerOr(undefined, this.#host.invoke(channel, 'setChatIncomingSoundEnabled', { enabled }));
  }
}

export const chatMessageAlertCoordinatorProvider = provider<ChatMessageAlertCoordinator>(
  'chatMessageAlertCoordinator',
  () => new MethodChannelChatMessageAlertCoordinator(host),
  { keep: true },
);

/** Lets the host know which conversation the person sees, so that it doesn't alert for its messages. */
export class VisibleConversationTracker {
  readonly #host: Host;
  #current?: string;

  constructor(host: Host) {
    this.#host = host;
  }

  async setCurrent(conversationId: string | undefined): Promise<void> {
    if (conversationId === this.#current) return;
    this.#current = conversationId;
    await this.report();
  }

  /** Sends it again; no conversation is visible while the app is in the background. */
  async report(): Promise<void> {
    const visible = lifecycle.state === 'paused' ? undefined : this.#current;
    const reported = this.#host.invoke(channel, 'setVisibleConversation', {
      conversationId: visible || null,
    });
    await answerOr(undefined, reported);
  }
}

export const visibleConversationTrackerProvider = provider(
  'visibleConversationTracker',
  (ref) => {
    const tracker = new VisibleConversationTracker(host);
    ref.onDispose(lifecycle.listen((state) => state !== 'inactive' && void tracker.report()));
    return tracker;
  },
  { keep: true },
);

/** Waits for the host's answer; returns `otherwise` if it refuses or doesn't know the method. */
async function answerOr<T>(otherwise: T, answer: Promise<T>): Promise<T> {
  try {
    return await answer;
  } catch (error) {
    if (error instanceof HostError || error instanceof HostMethodMissing) return otherwise;
    throw error;
  }
}
