import { secureStorage } from '#platform/secure-storage/index.ts';

const recentKey = 'chat.emoji.recent';
const recentCount = 7;

/** What was used last, the newest first. */
export async function readRecentEmoji(): Promise<readonly string[]> {
  const stored = await secureStorage.read(recentKey);
  return stored?.split(' ').slice(0, recentCount) ?? [];
}

export async function rememberEmoji(emoji: string): Promise<void> {
  const others = (await readRecentEmoji()).filter((other) => other !== emoji);
  await secureStorage.write(recentKey, [emoji, ...others].slice(0, recentCount).join(' '));
}

/** The next person has used none yet. */
export const forgetRecentEmoji = () => secureStorage.delete(recentKey);
