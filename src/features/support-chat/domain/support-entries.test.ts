/*
 * Checks where pending messages stand among the confirmed ones, using minutes as both keys and
 * times, so that an expected list reads as a timeline.
 */
import { expect, test } from 'vitest';
import { supportEntries } from './support-entries.ts';

const at = (minute: number) => new Date(2027, 0, 1, 8, minute);
const message = (minute: number) => ({ id: `${minute}`, createdAt: at(minute) });
const written = (minute: number, failure?: string) => ({
  clientMessageId: `${minute}`,
  writtenAt: at(minute),
  failure,
});

test.each([
  { hasEarlier: false, keys: ['5', '10', '15', '20', '12'] },
  { hasEarlier: true, keys: ['10', '15', '20', '12'] },
])('what was refused stays where it was written; what waits comes last', ({ hasEarlier, keys }) => {
  // Nothing loaded is older than 5, so with earlier messages still to load it is left out; 15 goes
  // before 20, and 12 waits at the end.
  const pending = [written(5, 'no'), written(12), written(15, 'no')];
  const chat = { messages: [message(10), message(20)], pending, hasEarlier };
  expect(supportEntries(chat as never).map(({ key }) => key)).toEqual(keys);
});

test('what was refused stands in the order of writing, though the clock was set back meanwhile', () => {
  // Both go right before 20: a pending row is never taken as the later one, so 15 can't move ahead
  // of 16.
  const pending = [written(16, 'no'), written(15, 'no')];
  const entries = supportEntries({
    messages: [message(10), message(20)],
    pending,
    hasEarlier: false,
  } as never);
  expect(entries.map(({ key }) => key)).toEqual(['10', '16', '15', '20']);
});
