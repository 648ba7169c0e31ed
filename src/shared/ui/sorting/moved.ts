/** The same things with one of them in another place, as `CorvaneSortable` reports it. */
export function moved<T>(things: readonly T[], from: number, to: number): readonly T[] {
  const others = things.filter((_, place) => place !== from);
  return [...others.slice(0, to), things[from] as T, ...others.slice(to)];
}
