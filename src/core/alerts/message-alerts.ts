import type { MessageSounds } from './message-sounds.ts';

/** How the chats of an account draw attention. */
export interface MessageAlerts {
  readonly sounds: MessageSounds;
  /** Whether the person looks at the app. */
  readonly isForeground: () => boolean;
  /** Whether the app may alert for a message, or the phone has done so already. */
  readonly claimAlert: (messageId: string) => Promise<boolean>;
  /** Tells whoever doesn't see it that a message wasn't sent: once for each try that somebody made. */
  readonly sayUnsent: (content: string) => void;
}

/** One sound for all that came together, unless the phone has alerted to each of them. */
export async function alertTo(
  messageIds: readonly string[],
  { sounds, isForeground, claimAlert }: MessageAlerts,
): Promise<void> {
  if (!isForeground()) return;
  const claims = await Promise.all(messageIds.map(claimAlert));
  if (!claims.includes(true) || !isForeground()) return;
  sounds.playIncomingMessage();
  sounds.vibrateIncomingMessage();
}
