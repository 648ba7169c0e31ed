import { type Host, host } from '#platform/host/index.ts';
import { lifecycle } from '#runtime/lifecycle.ts';
import { provider } from '#runtime/providers/index.ts';
import { answerOr } from './answer-or.ts';

/** Lets the host know which conversation the person sees, so that it doesn't alert for its messages. */
export class VisibleConversationTracker {
  private readonly host: Host;
  private current?: string;

  constructor(host: Host) {
    this.host = host;
  }

  async setCurrent(conversationId: string | undefined): Promise<void> {
    if (conversationId === this.current) return;
    this.current = conversationId;
    await this.tell();
  }

  /** Tells it again; nobody sees a conversation while the app is out of sight. */
  async tell(): Promise<void> {
    const seen = lifecycle.state === 'paused' ? undefined : this.current;
    const told = this.host.invoke('cn.kestrafe.customer/apns_push', 'setVisibleConversation', {
      conversationId: seen || null,
    });
    await answerOr(undefined, told);
  }
}

export const visibleConversationTrackerProvider = provider(
  'visibleConversationTracker',
  (ref) => {
    const tracker = new VisibleConversationTracker(host);
    ref.onDispose(lifecycle.listen((state) => state !== 'inactive' && void tracker.tell()));
    return tracker;
  },
  { keep: true },
);
