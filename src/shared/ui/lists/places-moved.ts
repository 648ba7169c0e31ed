/**
 * How many places further down the rows are now that somebody reads, the first of them at `first` before. Two
 * neighbours that moved alike tell it: one alone may have been sorted elsewhere.
 */
export function placesMoved<T>(
  before: readonly T[],
  after: readonly T[],
  itemKey: (item: T) => string,
  first: number,
): number {
  const moves: number[] = [];
  // What stands just above may still be there when the first one has gone.
  for (const [index, item] of before.slice(Math.max(0, first - 2), first + 10).entries()) {
    const place = Math.max(0, first - 2) + index;
    const key = itemKey(item);
    const isSame = (other: T | undefined) => other !== undefined && itemKey(other) === key;
    const next = isSame(after[place]) ? place : after.findIndex(isSame);
    if (next < 0) continue;
    if (moves.at(-1) === next - place) return next - place;
    moves.push(next - place);
  }
  return moves[0] ?? 0;
}
