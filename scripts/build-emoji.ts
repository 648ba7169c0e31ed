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

const lists = Object.entries(categories).map(([category, groups]) => {
  const members = emoji.filter(({ group }) => group !== undefined && groups.includes(group));
  return `  ${category}:\n    '${members.map((entry) => entry.emoji).join(' ')}',`;
});

writeFileSync(
  'src/shared/ui/chat/emoji-list.ts',
  `// Made by scripts/build-emoji.ts.

export const emojiList = {
${lists.join('\n')}
} as const;
`,
);
