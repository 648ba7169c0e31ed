/**
 * Deals cards at random, but always the same way, and every card once before one comes again: so neighbours differ
 * and a set made anew looks as before.
 */
export function createDealer(seed: number) {
  let state = seed;
  const decks = new Map<readonly unknown[], unknown[]>();

  /** From 0 up to, but not, 1. */
  function chance(): number {
    state = (Math.imul(state, 1664525) + 1013904223) >>> 0;
    return state / 2 ** 32;
  }

  return {
    between: (from: number, to: number) => Math.round(from + chance() * (to - from)),
    deal<Card>(cards: readonly Card[]): Card {
      const deck = decks.get(cards)?.length ? (decks.get(cards) as Card[]) : [...cards];
      decks.set(cards, deck);
      return deck.splice(Math.floor(chance() * deck.length), 1)[0] as Card;
    },
  };
}
