/** After a large change: `CHATS=10000 npx vitest run …`. A failure names the `SEED` that plays it again. */
export function seedsOf(usualRuns: number): readonly number[] {
  const first = Number(process.env.SEED ?? 1);
  return Array.from({ length: Number(process.env.CHATS ?? usualRuns) }, (_, index) => first + index);
}

/** By their names, how often they are done, and how. */
export type Deeds<Person> = Readonly<
  Record<string, readonly [weight: number, carryOut: (person: Person) => unknown]>
>;

/** Has people do things at random, each while the others are still under way. Returns what was done. */
export async function actAtRandom<Person extends { readonly name: string }>(
  people: readonly Person[],
  deeds: Deeds<Person>,
  { steps, random }: { readonly steps: number; readonly random: () => number },
): Promise<string> {
  const choices = Object.entries(deeds).flatMap(([deed, [weight, carryOut]]) =>
    Array<[string, (person: Person) => unknown]>(weight).fill([deed, carryOut]),
  );
  const done: string[] = [];
  for (let step = 0; step < steps; step += 1) {
    const person = people[Math.floor(random() * people.length)] as Person;
    const [deed, carryOut] = choices[Math.floor(random() * choices.length)] ?? [];
    done.push(`${deed} ${person.name}`);
    const doing = Promise.resolve(carryOut?.(person)).catch(() => {});
    if (deed === 'wait') await doing;
    for (let turns = Math.floor(random() * 30); turns > 0; turns -= 1) await undefined;
  }
  return done.join(', ');
}
