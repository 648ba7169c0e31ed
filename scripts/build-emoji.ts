/**
 * Lists the emoji of the chat in the order of their keyboard: `npx tsx scripts/build-emoji.ts`, after an update of
 * `emojibase-data`.
 */
import { writeFileSync } from 'node:fs';
import emoji from 'emojibase-data/zh/data.json' with { type: 'json' };

/** The groups of the Unicode standard, by their numbers. */
const categories = {
  smileys: [0, 1],
  animals: [3],
  foods: [4],
  activities: [6],
  travel: [5],
  objects: [7],
  symbols: [8],
  flags: [9],
};

/** The oldest phones that we support can draw all up to this version of the standard. */
const everywhere = 4;

const lists = Object.entries(categories).map(([category, groups]) => {
  let version = everywhere;
  const marked = emoji
    .filter(({ group }) => group !== undefined && groups.includes(group))
    .flatMap((entry) => {
      const needed = Math.max(entry.version, everywhere);
      if (needed === version) return entry.emoji;
      version = needed;
      return [`v${version}`, entry.emoji];
    });
  return `  ${category}:\n    '${marked.join(' ')}',`;
});

writeFileSync(
  'src/shared/ui/chat/emoji-list.ts',
  `// Made by scripts/build-emoji.ts.

/** \`v13\`: those that follow came with version 13 of the standard, which an older phone can't draw. */
export const emojiList = {
${lists.join('\n')}
} as const;
`,
);
