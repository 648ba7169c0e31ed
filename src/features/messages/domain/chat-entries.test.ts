/*
 * Feeds chatEntries with messages built from short rows and checks which place each one gets in
 * its group. The table drops the day headings, so only positions are compared. The last test keeps
 * them, and calls chatEntries twice with the same message objects, because entries are reused by
 * object identity.
 */
import { expect, test } from 'vitest';
import type { ConversationMessageModel } from '#api/conversations-models.ts';
import { chatEntries } from './chat-entries.ts';

const message = (sender: string, at: Date, type = 'TEXT') =>
  ({
    id: `${sender} ${at.getTime()} ${type}`,
    type,
    createdAt: at,
    ...(sender && { sender: { id: sender } }),
  }) as ConversationMessageModel;

const noon = new Date(2024, 2, 1, 12).getTime();
const after = (seconds: number) => new Date(noon + seconds * 1000);

// In the first case 0 and 300 are exactly five minutes apart and still join, while 300 and 601 are
// 301 seconds apart, so the third message stays single.
test.each([
  [
    'neighbours up to five minutes apart',
    [
      ['me', 0],
      ['me', 300],
      ['me', 601],
    ],
    ['top', 'bottom', 'single'],
  ],
  [
    'the same side only',
    [
      ['me', 0],
      ['she', 10],
      ['me', 20],
    ],
    ['single', 'single', 'single'],
  ],
  [
    'no line by the platform',
    [
      ['me', 0],
      ['', 10, 'SYSTEM'],
      ['me', 20],
    ],
    ['single', 'single', 'single'],
  ],
  [
    'no reminder to pay',
    [
      ['', 0, 'ORDER'],
      ['', 5, 'ORDER'],
    ],
    ['single', 'single'],
  ],
  [
    'more than two',
    [
      ['she', 0],
      ['she', 10],
      ['she', 20],
    ],
    ['top', 'middle', 'bottom'],
  ],
] as const)('a group takes %s', (_, rows, positions) => {
  const messages = rows.map(([sender, seconds, type]) => message(sender, after(seconds), type));
  const entries = chatEntries(messages, 'me').filter((entry) => entry.kind === 'message');
  expect(entries.map(({ position }) => position)).toEqual(positions);
});

test('each day has its heading, and what stayed the same stays the same object', () => {
  const before = message('me', new Date(2024, 2, 1, 23, 59));
  // Two minutes after the other one and by the same sender: only the change of day keeps them from
  // becoming top and bottom.
  const midnight = message('me', new Date(2024, 2, 2, 0, 1));
  const entries = chatEntries([before, midnight], 'me');
  expect(entries.map((entry) => (entry.kind === 'day' ? entry.label : entry.position))).toEqual([
    '2024年3月1日',
    'single',
    '2024年3月2日',
    'single',
  ]);
  const older = message('me', new Date(2024, 2, 1, 20));
  // Day entries are made anew by each call, so the compared entry has to be a message. The older
  // one lies 239 minutes before 23:59 and changes no position.
  expect(chatEntries([older, before, midnight], 'me').at(-1)).toBe(entries.at(-1));
});
