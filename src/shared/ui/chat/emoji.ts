import { nothingToDo } from '#runtime/fetch-ahead.ts';
import { emojiList } from './emoji-list.ts';

type EmojiCategory = keyof typeof emojiList | 'recent';

/** One emoji in the panel; the index counts within its category. */
export interface EmojiCell {
  readonly emoji: string;
  readonly category: EmojiCategory;
  readonly index: number;
}

const found: EmojiCell[] = [];
const search = findDrawable();

/** All that this phone can draw, in the order of an emoji keyboard. */
export function drawableEmoji(): readonly EmojiCell[] {
  while (!search.next().done);
  return found;
}

/** Looks for them while there is nothing else to do, so that their panel opens at once. */
export async function findEmojiAhead(): Promise<void> {
  while (!search.next().done) await nothingToDo();
}

const atOnce = 64;

function* findDrawable() {
  for (const [category, list] of Object.entries(emojiList)) {
    const emoji = list.split(' ');
    let index = 0;
    for (let start = 0; start < emoji.length; start += atOnce) {
      for (const one of drawableOf(emoji.slice(start, start + atOnce))) {
        found.push({ emoji: one, category: category as EmojiCategory, index: index++ });
      }
      yield;
    }
  }
}

let measuring: CanvasRenderingContext2D | null | undefined;

function widthOf(text: string): number {
  measuring ??= document.createElement('canvas').getContext('2d');
  return measuring?.measureText(text).width ?? 0;
}

function drawableOf(emoji: readonly string[]): readonly string[] {
  const usual = widthOf('😀');
  // Where the phone knows them all, they are equally wide, and one look is enough.
  if (Math.abs(widthOf(emoji.join('')) - emoji.length * usual) < 1) return emoji;
  // In place of what it can't draw stands a narrow box, or the several emoji that it is joined of.
  return emoji.filter((one) => Math.abs(widthOf(one) - usual) < 1.3);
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
