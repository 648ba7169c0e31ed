import { expect, test } from 'vitest';
import { RowReceiver, RowSender, transferFor } from './row-transfer.ts';

test('whoever goes on to follow more of a list gets only the rows that they lack, and keeps the others', () => {
  const queries = { statements: [{ sql: 'select … limit ?', parameters: [] }], only: {} };
  const follow = <End>(follows: ReturnType<typeof transferFor<End>>[], create: () => End) => {
    const transfer = transferFor(follows, queries, create);
    follows.push(transfer);
    return transfer.rows;
  };
  const [sending, receiving]: [[], []] = [[], []];
  const notes = (...ids: number[]) => [ids.map((id) => ({ id, largest: 2n ** 63n - 1n }))];
  const pass = (ids: number[]) => {
    const sent = follow(sending, () => new RowSender()).send(notes(...ids));
    const [rows = []] = follow(receiving, () => new RowReceiver()).receive(structuredClone(sent));
    expect([rows]).toEqual(notes(...ids));
    return { rows, brought: sent[0]?.filter((row) => typeof row === 'object').length };
  };
  const [first, second, third] = [pass([3, 2]), pass([4, 3, 2, 1]), pass([4, 1])];
  expect([first, second, third].map(({ brought }) => brought)).toEqual([2, 2, 0]);
  expect(second.rows[1]).toBe(first.rows[0]);
  expect(third.rows[1]).toBe(second.rows[3]);
});
