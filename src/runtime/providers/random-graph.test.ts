import { expect, test } from 'vitest';
import { Activity } from './activity.ts';
import {
  type AsyncProvider,
  asyncProvider,
  Container,
  Notifier,
  notifier,
  type Provider,
  provider,
  type Ref,
} from './index.ts';

/*
 * Random providers that watch each other, random things that happen to them, and a plain model of their values: the
 * same recipes, calculated from scratch each time. A failure names its seed, which repeats it exactly.
 */

const cellCount = 4;
const nodeCount = 14;
const loadCount = 4;
const stepCount = 150;
const seedCount = 100;

class Cell extends Notifier<number> {
  override build() {
    return 0;
  }
}

/** Returns a random whole number below the given one. */
type Pick = (count: number) => number;
/** Returns the value of a node, or what is selected from it. */
type Watch = (index: number, select?: (value: number) => number) => number;
type Recipe = (watch: Watch) => number;

const parity = (value: number) => value % 2;

/** The first source decides which other one is needed. Results are often equal, and some are failures. */
function randomRecipe(pick: Pick, index: number): Recipe {
  const [switching, odd, even] = [pick(index), pick(index), pick(index)];
  const select = pick(2) ? parity : undefined;
  return (watch) => {
    const sum = index + watch(switching) + (parity(watch(switching)) ? watch(odd, select) : watch(even));
    if (sum % 9 === 8) throw new Error(`node ${index} fails`);
    return sum % 4;
  };
}

function resultOf(read: () => number): number | string {
  try {
    return read();
  } catch (error) {
    return (error as Error).message;
  }
}

const nextTask = () => new Promise((resolve) => setImmediate(resolve));

function createWorld(pick: Pick) {
  /** What recipes, listeners and screens noticed on the way. */
  const problems: unknown[] = [];
  const container = new Container([], (error) => problems.push(error));
  const values: number[] = Array(cellCount).fill(0);
  const cells = values.map((_, index) => notifier(`cell ${index}`, () => new Cell(), { keep: true }));
  const recipes = new Map<number, Recipe>();
  const nodes: Provider<number>[] = [...cells];
  /** What each node was last built from. With the same before its eyes it needn't be built again. */
  const lastSeen = new Map<number, unknown[]>();
  /** Batches run: a value may be disposed and soon be needed again. */
  let waiting = false;
  /** What each node or load was last built from. */
  const sources = new Map<Provider<unknown>, Provider<unknown>[]>();
  const audience: { readonly watched: Provider<unknown>; check?(): void; leave(): void }[] = [];

  const at = <T>(list: readonly T[], index: number) => list[index] as T;

  function addNode(index: number) {
    const recipe = randomRecipe(pick, index);
    recipes.set(index, recipe);
    const create = (watch: Watch) => {
      const seen: unknown[] = [];
      const watched: Provider<unknown>[] = [];
      sources.set(at(nodes, index), watched);
      try {
        return recipe((source, select) => {
          watched.push(at(nodes, source));
          try {
            const value = watch(source, select);
            seen.push(value);
            return value;
          } catch (error) {
            seen.push(error);
            throw error;
          }
        });
      } finally {
        const before = lastSeen.get(index);
        const isSame = before?.length === seen.length && seen.every((value, at) => value === before[at]);
        if (isSame && !waiting) problems.push(`node ${index} was built again for nothing`);
        lastSeen.set(index, seen);
      }
    };
    nodes.push(
      provider(
        `node ${index}`,
        (ref) => create((source, select = (value) => value) => ref.watch(at(nodes, source), select)),
        { retry: false },
      ),
    );
  }
  for (let index = cellCount; index < nodeCount; index += 1) addNode(index);

  const model: Watch = (index, select = (value) => value) =>
    select(recipes.get(index)?.(model) ?? at(values, index));
  const expected = (index: number) => resultOf(() => model(index));

  /** Loads take a random while, watch a node before or after it, and need the load before them. */
  const loads: AsyncProvider<number>[] = [];
  const loadSources = Array.from({ length: loadCount }, () => pick(nodeCount));
  for (const [index, source] of loadSources.entries()) {
    const load = async (ref: Ref) => {
      const late = pick(2) === 1;
      const early = late ? 0 : ref.watch(at(nodes, source));
      for (let tasks = pick(3); tasks > 0; tasks -= 1) await nextTask();
      const before = index > 0 ? await ref.need(at(loads, index - 1)) : 0;
      return before * 10 + (late ? ref.watch(at(nodes, source)) : early);
    };
    loads.push(asyncProvider(`load ${index}`, load, { retry: false }));
    sources.set(at(loads, index), [at(nodes, source), ...loads.slice(index - 1, index)]);
  }
  const loaded = (index: number): number =>
    (index > 0 ? loaded(index - 1) * 10 : 0) + model(at(loadSources, index));

  function compare(who: string, index: number, value: number | string) {
    if (value !== expected(index)) {
      problems.push(`${who} of node ${index}: ${value} instead of ${expected(index)}`);
    }
  }
  const read = (index: number) => {
    const found = resultOf(() => container.read(at(nodes, index)));
    compare('reader', index, found);
  };

  const deeds = {
    set() {
      const index = pick(cellCount);
      // After a reset this brings back the first value, and listeners hear of that.
      const cell = container.notifier(at(cells, index));
      values[index] = pick(4);
      cell.state = at(values, index);
    },
    read: () => read(pick(nodeCount)),
    listen() {
      const index = pick(nodeCount);
      const other = pick(nodeCount);
      let received: number | string = '';
      let reactions = 3;
      const listener = (next: number) => {
        received = next;
        read(other);
        if (reactions > 0 && pick(4) === 0) {
          reactions -= 1;
          deeds.set();
        }
      };
      // Whoever begins to listen to a failure gets it thrown.
      if (typeof resultOf(() => container.read(at(nodes, index))) === 'string') return;
      const leave = container.listen(at(nodes, index), listener, true);
      const check = () => typeof expected(index) === 'number' && compare('listener', index, received);
      audience.push({ watched: at(nodes, index), check, leave });
    },
    /** A place on a screen, which is covered and uncovered. */
    show() {
      const index = pick(nodeCount);
      const activity = new Activity(true);
      const view = container.view(at(nodes, index), activity);
      let drawn = resultOf(view.value);
      const leave = view.subscribe(() => {
        drawn = resultOf(view.value);
      });
      const check = () => {
        if (activity.active) compare('screen', index, drawn);
        else if (resultOf(view.value) !== drawn) problems.push(`node ${index} changed on a covered page`);
        if (pick(3) === 0) activity.show(!activity.active);
      };
      audience.push({ watched: at(nodes, index), check, leave });
    },
    load() {
      const watched = at(loads, pick(loadCount));
      audience.push({ watched, leave: container.listen(watched, () => {}) });
    },
    leave() {
      if (audience.length > 0) audience.splice(pick(audience.length), 1)[0]?.leave();
    },
    check() {
      container.flush();
      for (const { check } of audience) check?.();
      for (let index = 0; index < nodeCount; index += 1) if (pick(3) === 0) read(index);
    },
    invalidate() {
      lastSeen.clear();
      container.invalidate(at(nodes, cellCount + pick(nodeCount - cellCount)));
    },
    reset() {
      lastSeen.clear();
      const index = pick(nodeCount);
      if (index < cellCount) values[index] = 0;
      container.reset(at(nodes, index));
    },
    changeAccount() {
      lastSeen.clear();
      for (const unkept of container.unkept()) container.reset(unkept);
    },
    /** Lets loads end and batches run, which dispose what nobody needs. */
    async wait() {
      waiting = true;
      for (let task = 0; task < 20; task += 1) await nextTask();
      waiting = false;
      for (const [index, load] of loads.entries()) {
        if (!container.exists(load)) continue;
        const { loading, hasError, value } = container.read(load);
        const found = loading ? 'still loading' : hasError ? 'failed' : value;
        const result = resultOf(() => loaded(index));
        // Which of its sources failed first is a matter of chance.
        const wanted = typeof result === 'string' ? 'failed' : result;
        if (found !== wanted) problems.push(`load ${index}: ${found} instead of ${wanted}`);
      }
      const needed = new Set(audience.map(({ watched }) => watched));
      // Grows while it is walked through.
      for (const one of needed) for (const source of sources.get(one) ?? []) needed.add(source);
      for (const { name } of container.unkept().filter((one) => !needed.has(one))) {
        problems.push(`${name} outlives its use`);
      }
      for (const index of recipes.keys()) if (!container.exists(at(nodes, index))) lastSeen.delete(index);
    },
  };
  return { container, deeds, problems, audience };
}

/** The same numbers for the same seed. */
function randomPick(seed: number): Pick {
  let state = seed;
  return (count) => {
    state = (state + 0x6d2b79f5) | 0;
    let mixed = Math.imul(state ^ (state >>> 15), 1 | state);
    mixed = (mixed + Math.imul(mixed ^ (mixed >>> 7), 61 | mixed)) ^ mixed;
    return ((mixed ^ (mixed >>> 14)) >>> 0) % count;
  };
}

const often = ['set', 'set', 'set', 'read', 'listen', 'show', 'load', 'leave', 'check', 'check'] as const;
const seldom = ['invalidate', 'reset', 'changeAccount', 'wait'] as const;

test('whatever happens, values are what their recipes say, built no more than needed and disposed at last', async () => {
  for (let seed = 1; seed <= seedCount; seed += 1) {
    const pick = randomPick(seed);
    const { container, deeds, problems, audience } = createWorld(pick);
    const done: string[] = [];
    while (done.length < stepCount && problems.length === 0) {
      const deed = pick(12) ? often[pick(often.length)] : seldom[pick(seldom.length)];
      if (!deed) break;
      done.push(deed);
      await deeds[deed]();
    }
    while (audience.length > 0) deeds.leave();
    await deeds.wait();
    expect(problems, `seed ${seed}: ${done.join(' ')}`).toEqual([]);
    container.dispose();
  }
});
