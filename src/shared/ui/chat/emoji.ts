import { secureStorage } from '#platform/secure-storage/index.ts';
import { emojiList } from './emoji-list.ts';

export type EmojiCategory = keyof typeof emojiList | 'recent';

/** One emoji in the panel; the index counts within its category. */
export interface EmojiCell {
  readonly emoji: string;
  readonly category: EmojiCategory;
  readonly index: number;
}

let drawable: readonly EmojiCell[] | undefined;

/** All that this phone can draw, in the order of an emoji keyboard. */
export function drawableEmoji(): readonly EmojiCell[] {
  drawable ??= findDrawable();
  return drawable;
}

function findDrawable(): EmojiCell[] {
  const versions = new Map<string, boolean>();
  return Object.entries(emojiList).flatMap(([category, list]) => {
    const cells: EmojiCell[] = [];
    let version = '';
    for (const entry of list.split(' ')) {
      if (entry.startsWith('v')) {
        version = entry;
        continue;
      }
      // Phones get them version by version, so one speaks for all.
      if (!versions.has(version)) versions.set(version, canDraw(entry));
      if (versions.get(version)) {
        cells.push({ emoji: entry, category: category as EmojiCategory, index: cells.length });
      }
    }
    return cells;
  });
}

let measuring: CanvasRenderingContext2D | null | undefined;

/** What a phone can't draw is as wide as an empty box, or as the several emoji that it is joined of. */
function canDraw(emoji: string): boolean {
  measuring ??= document.createElement('canvas').getContext('2d');
  const width = (text: string) => measuring?.measureText(text).width ?? 0;
  return Math.abs(width(emoji) - width('😀')) < 1;
}

export const skinTones = ['🏻', '🏼', '🏽', '🏾', '🏿'] as const;

/** The same person, or people, with this colour of skin. */
export function withSkinTone(emoji: string, tone: string): string {
  const parts = emoji.split('\u200D');
  const isFamily = emoji.startsWith('👪') || parts.slice(1).some((part) => /^[👦👧🧒]/u.test(part));
  if (isFamily) return emoji;
  return parts
    .map((part) => {
      const isHandshakeOfPeople = part === '🤝' && parts.length > 1;
      return isHandshakeOfPeople ? part : part.replace(/^(\p{Emoji_Modifier_Base})\uFE0F?/u, `$1${tone}`);
    })
    .join('\u200D');
}

export const hasSkinTones = (emoji: string) => withSkinTone(emoji, skinTones[0]) !== emoji;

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
