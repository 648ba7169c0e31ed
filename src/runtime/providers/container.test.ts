/*
 * Pins down how a container builds, rebuilds, announces and disposes of values, driven through the
 * entry point of the library alone. Tests mostly put a small settable notifier at the bottom,
 * derive providers from it, and then count builds with mocks or log what listeners and dispose
 * hooks were told. Reading makes a value current at once, while listeners that only wait, and
 * values that nobody needs, depend on a later batch; so tests either flush, or wait for real time
 * to pass. Each test makes its own container, and no values carry over.
 */
import { expect, test, vi } from 'vitest';
import {
  AsyncValue,
  asyncProvider,
  Container,
  DroppedRun,
  family,
  identityOf,
  type ListenerEvent,
  Notifier,
  notifier,
  override,
  overrideWith,
  port,
  provider,
  type Ref,
} from './index.ts';

/**
 * `build` returns the same first value each time, so a cell that was disposed or reset starts over
 * and what was set in between is lost. The counter test relies on that: its `start` goes from 20
 * back to 10.
 */
class Cell<S> extends Notifier<S> {
  readonly #first: S;

  constructor(first: S) {
    super();
    this.#first = first;
  }

  build() {
    return this.#first;
  }

  set(state: S) {
    this.state = state;
  }
}

const cell = <S>(name: string, first: S) => notifier(name, () => new Cell(first));

/** Long enough for whatever nobody needs to be disposed. */
const nextBatches = () => new Promise((resolve) => setTimeout(resolve, 20));

test('a value is rebuilt when it is read or once per batch, and only if what it picked has changed', async () => {
  const container = new Container();
  const person = cell('person', { name: '林', age: 30 });
  const greet = vi.fn((ref: Ref) => `你好，${ref.watch(person, ({ name }) => name)}`);
  const greeting = provider('greeting', greet);
  const raise = vi.fn((ref: Ref) => `${ref.watch(greeting)}！`);
  const shout = provider('shout', raise);
  const received = vi.fn();
  const stop = container.listen(shout, received);
  const controller = container.notifier(person);

  // Only the age differs. The greeting becomes suspect, but the flush finds the picked name
  // unchanged, so `greet` isn't called a second time.
  controller.set({ name: '林', age: 31 });
  container.flush();
  expect(greet).toHaveBeenCalledTimes(1);

  controller.set({ name: '周', age: 31 });
  expect(container.read(shout)).toBe('你好，周！');
  expect(received).toHaveBeenLastCalledWith('你好，周！', '你好，林！');
  // Two changes within one batch cost one rebuild: `greet` goes from 2 calls to 3, and the
  // listener hears 郑 with 周 before it, never 吴.
  controller.set({ name: '吴', age: 31 });
  controller.set({ name: '郑', age: 31 });
  await vi.waitFor(() => expect(received).toHaveBeenCalledTimes(2));
  expect(received).toHaveBeenLastCalledWith('你好，郑！', '你好，周！');
  expect(greet).toHaveBeenCalledTimes(3);

  // The change leaves `shout` in doubt, and its only listener goes before the batch comes. It has
  // to be disposed without a fourth build.
  controller.set({ name: '王', age: 31 });
  stop();
  await vi.waitFor(() => expect(container.exists(shout)).toBe(false));
  expect(raise).toHaveBeenCalledTimes(3);
});

test('listeners hear every change at once and in order, whatever the others do', () => {
  const report = vi.fn();
  const container = new Container([], report);
  const count = cell('count', 0);
  const log: string[] = [];
  const listen = (name: string, then?: (next: number) => void) =>
    container.listen(count, (next, previous) => {
      log.push(`${name} ${previous}→${next}`);
      then?.(next);
    });

  listen('first', (next) => {
    // Set from within a listener, the 2 waits until everybody has heard of the 1. That is why
    // `last 0→1` comes before `first 1→2` in the log.
    if (next === 1) container.notifier(count).set(2);
    if (next === 1) stopThird();
    // Whoever joins here has already read the 2, so `late` must not be told of it, although that
    // change is still being announced.
    if (next === 2) listen('late');
  });
  listen('failing', () => {
    throw new Error('lost');
  });
  const stopThird = listen('third');
  listen('last');
  container.notifier(count).set(1);

  // `third` is missing altogether, since `first` stopped it before its turn came. `failing` throws
  // on both changes, which makes two reports and keeps `last` from neither.
  expect(log).toEqual(['first 0→1', 'failing 0→1', 'last 0→1', 'first 1→2', 'failing 1→2', 'last 1→2']);
  expect(report).toHaveBeenCalledTimes(2);

  log.length = 0;
  container.notifier(count).set(2);
  // Listening makes the cell first, and a first value counts as a change inside the entry. The
  // listener begins after it and must not hear it.
  container.read(
    provider('made meanwhile', (ref) => ref.listen(cell('new', 0), () => log.push('no change'))),
  );
  expect(log).toEqual([]);
});

test('whoever begins to listen while others still wait for their changes misses none', () => {
  const container = new Container();
  const [first, second, followed] = [cell('first', 0), cell('second', 0), cell('followed', 0)];
  const seen = [container.read(followed)];
  // This listener joins `followed` at 0, while the change of `second` is yet to be announced. The
  // 1 that comes of that is later than what it read, so it has to arrive.
  container.listen(first, () => container.listen(followed, (next) => seen.push(next)));
  container.listen(second, () => container.notifier(followed).set(1));
  container.read(
    provider('changes both', (ref) => {
      ref.notifier(first).set(1);
      ref.notifier(second).set(1);
    }),
  );
  expect(seen).toEqual([0, 1]);
});

test('a listener sees what was made from the new value, and may change what others are made from', () => {
  const container = new Container();
  const count = cell('count', 1);
  const label = cell('label', 'a');
  // Each build returns a new object, so `numbers` counts as changed even when its content is
  // equal. The text picks the sign alone and is spared: from 1 to 2 the sign stays 1.
  const numbers = provider('numbers', (ref) => ({
    sign: Math.sign(ref.watch(count)),
    count: ref.watch(count),
  }));
  const make = vi.fn((ref: Ref) => `${ref.watch(label)} ${ref.watch(numbers, ({ sign }) => sign)}`);
  const text = provider('text', make);
  const seen: string[] = [];
  container.listen(count, () => seen.push(container.read(text)), true);
  // Reading the text checks `numbers`, which tells this listener, which changes the label. The
  // read must still return the text with the new label: `b 1`, not `a 1`.
  const stop = container.listen(numbers, () => container.notifier(label).set('b'));

  container.notifier(count).set(2);
  expect(container.read(text)).toBe('b 1');
  stop();
  container.listen(numbers, () => seen.push(container.read(text)));
  container.notifier(count).set(-1);
  expect(seen).toEqual(['a 1', 'b 1', 'b -1', 'b -1']);
  // One build each for `a 1`, `b 1` and `b -1`. The second is due to the label alone, and the two
  // listeners that read `b -1` share the third.
  expect(make).toHaveBeenCalledTimes(3);

  // Here the change shows only while the text is being made, and nobody could read it.
  container.invalidate(numbers);
  // Being outdated and not just suspect, the text is made without a check, and `numbers` is
  // rebuilt in the middle of that. Its listener reads the text, which would be a circle at that
  // moment, so it has to be told afterwards; the fifth entry shows that it was.
  container.invalidate(text);
  expect(container.read(text)).toBe('b -1');
  expect(seen).toHaveLength(5);
});

test('a failed value, or one that can’t be picked from, stops nobody else, and can come right again', () => {
  const container = new Container();
  const session = cell<{ user?: { name: string } }>('session', { user: { name: '林' } });
  const greeting = provider('greeting', (ref) =>
    ref.watch(session, ({ user }) => (user as { name: string }).name),
  );
  const isSignedIn = provider('isSignedIn', (ref) => ref.watch(session).user !== undefined);
  const received = vi.fn();
  container.listen(greeting, received);
  container.listen(isSignedIn, received);

  container.notifier(session).set({});
  container.flush();
  // The greeting has failed, and a result without a value is not announced to listeners. The
  // single call is `isSignedIn` going from true to false.
  expect(received).toHaveBeenCalledExactlyOnceWith(false, true);
  expect(() => container.read(greeting)).toThrow(TypeError);
  container.notifier(session).set({ user: { name: '周' } });
  expect(container.read(greeting)).toBe('周');
});

test('a value goes with what it needed after the next batch, unless somebody listens or holds it', async () => {
  const container = new Container();
  const closed: string[] = [];
  const open = (name: string, source?: ReturnType<typeof provider>) =>
    provider(name, (ref) => {
      if (source) ref.watch(source);
      ref.onDispose(() => closed.push(name));
      // The value is its own `ref`, so that the test can take a hold on it from outside the build.
      return ref;
    });
  const base = open('base');
  const top = open('top', base);
  const kept = provider('kept', () => 1, { keep: true });

  container.read(kept);
  const release = (container.read(top) as Ref).hold();
  const stop = container.listen(top, () => {});
  stop();
  await nextBatches();
  expect(closed).toEqual([]);

  release();
  // Letting go only plans the disposal for the next batch; until then the value can still be
  // picked up again.
  expect(container.exists(top)).toBe(true);
  await vi.waitFor(() => expect(closed).toEqual(['top', 'base']));
  expect([container.exists(top), container.exists(kept)]).toEqual([false, true]);

  // The base is read first, yet must not go first: `top` watches it, and it becomes unneeded only
  // when `top` has left it.
  container.read(base);
  container.read(top);
  await vi.waitFor(() => expect(closed).toEqual(['top', 'base', 'top', 'base']));
});

test('a value that is handed on isn’t made again, however busy the device is', async () => {
  const create = vi.fn(() => ({}));
  const handed = provider('handed', create);
  const container = new Container();
  container.read(handed);
  for (let times = 0; times < 5; times++) {
    await new Promise((batch) => setImmediate(batch));
    // Listening and stopping at once is all the need there is in each round. The value has to
    // survive the turn of the event loop between two rounds.
    container.listen(handed, () => {})();
  }
  expect(create).toHaveBeenCalledOnce();
});

test('what is kept until the sign-out outlives its listeners and rebuilds, until everything unkept is reset', async () => {
  const container = new Container();
  const account = cell('account', 'first');
  // Each build of such a value holds it until that build is over. So it needs no listener, and the
  // rebuild for `second` takes a hold of its own.
  const draft = provider('draft', (ref) => ({ of: ref.watch(account) }), { keep: 'untilSignOut' });
  container.listen(draft, () => {})();
  container.notifier(account).set('second');
  const rebuilt = container.read(draft);
  await nextBatches();
  expect(container.read(draft)).toBe(rebuilt);

  // A reset ends the build and with it the hold, so the draft can go in the next batch, and then
  // the account that it watched.
  for (const unkept of container.unkept()) container.reset(unkept);
  await nextBatches();
  expect(container.unkept()).toEqual([]);
});

test('what was handed out for one account gets nothing of the next one', async () => {
  const container = new Container();
  const account = notifier('account', () => new Cell('林'), { keep: true });
  const store = provider('store', () => ({}), { keep: 'untilSignOut' });
  const repository = provider('repository', (ref) => ({ store: ref.watch(store) }), { keep: true });
  const settings = provider('settings', () => ({}), { keep: true });
  const form = cell('form', '');
  const page = notifier('page', () => new Cell(''));
  container.listen(page, () => {});
  container.listen(form, () => {});
  // Two ways to keep something of the old account: the providers of its era, and the `ref` of a
  // notifier made in it. Both have to behave alike.
  const handles = [container.ofThisEra(), container.notifier(page).ref];
  const before = container.read(repository);

  container.beginEra();
  const laterNotes = cell('notes', '');
  for (const handle of handles) {
    // A page may draw once more.
    expect(handle.read(form)).toBe('');
    expect(handle.read(repository)).toBe(before);
    // The notes are first made after the new era began, so an old handle may not see them. The
    // form was there before and stays readable until it is reset.
    expect(() => handle.read(laterNotes)).toThrow(DroppedRun);
  }
  for (const provider of container.unkept()) container.reset(provider);
  for (const handle of handles) {
    // The repository is kept and not reset itself, but it was made from the store. Forgetting the
    // store forgets it too, so it is closed to the old handles like the rest.
    for (const gone of [store, repository, form, page]) expect(() => handle.read(gone)).toThrow(DroppedRun);
    expect(() => handle.notifier(form)).toThrow(DroppedRun);
    await expect(async () => handle.refresh(asyncProvider('load', () => 1))).rejects.toThrow(DroppedRun);
    // Kept and made from nothing else, the settings are the same for everybody, whatever the era.
    // The same goes for the account below.
    expect(handle.read(settings)).toBe(container.read(settings));
    expect(handle.read(account)).toBe('林');
  }
  expect(container.notifier(page).ref.read(repository)).toBe(container.read(repository));
  expect(container.read(repository)).not.toBe(before);
});

test('a disposed container disposes the newest first and returns nothing more', () => {
  const container = new Container();
  const closed: string[] = [];
  const service = (name: string, needs: (ref: Ref) => void = () => {}) =>
    provider(name, (ref) => {
      needs(ref);
      ref.onDispose(() => closed.push(`${name} first hook`));
      ref.onDispose(() => closed.push(name));
    });
  const database = service('database');
  const store = service('store', (ref) => ref.read(database));
  container.listen(store, () => {});
  container.invalidate(database);
  container.dispose();
  // A flush after the disposal must not run a hook again. Hooks of one value run in reverse order,
  // and the store closes before the database that it read.
  container.flush();
  expect(closed).toEqual(['store', 'store first hook', 'database', 'database first hook']);
  expect(() => container.read(store)).toThrow('store: the container is disposed');
});

test('a notifier is rebuilt on the same object, and is a new one only after it was disposed', async () => {
  const container = new Container();
  const start = cell('start', 10);
  const log: string[] = [];
  class Counter extends Notifier<number> {
    builds = 0;

    late() {
      return this.ref.watch(start);
    }

    build() {
      this.builds += 1;
      const { ref } = this;
      ref.onDispose(() => log.push(`over ${ref.alive}`));
      log.push('build');
      return ref.watch(start) + this.builds;
    }
  }
  const counter = notifier('counter', () => new Counter());
  const stop = container.listen(counter, () => {});
  const controller = container.notifier(counter);

  container.notifier(start).set(20);
  // The object survives the rebuild and keeps its fields: 20 + 2 builds makes 22, after 10 + 1 at
  // first.
  expect(container.read(counter)).toBe(22);
  expect(container.notifier(counter)).toBe(controller);
  // The old build is over, its `ref` no longer alive, before the next one begins.
  expect(log).toEqual(['build', 'over false', 'build']);
  expect(() => controller.late()).toThrow('counter: only a build can watch');

  stop();
  await vi.waitFor(() => expect(container.exists(counter)).toBe(false));
  controller.state = 99;
  // The 99 set on the disposed notifier reaches nobody. A new object counts from 0 again and
  // `start` was disposed as well, hence 10 + 1.
  expect(container.read(counter)).toBe(11);
  expect(controller.ref.alive).toBe(false);
});

test('letting go of an old value leaves a new one under the same provider alone', () => {
  const container = new Container();
  let made = 0;
  const again = provider('again', (ref) => {
    made += 1;
    // The hook asks for the provider in the middle of its disposal. The old entry is off the
    // registry by then, so this makes value 2, which the rest of the disposal must leave in place.
    if (made === 1) ref.onDispose(() => container.read(again));
    return made;
  });
  container.read(again);
  container.reset(again);
  expect(container.exists(again)).toBe(true);
  expect(container.read(again)).toBe(2);
});

test('a family has one member per value, or per object where that counts', () => {
  const container = new Container();
  const search = family((query: { text: string; from?: Date; tags?: string[] }) =>
    provider('search', () => ({ query })),
  );
  // A new `Date` on each call, so that members can match only by the time it stands for, not by
  // the object.
  const from = () => new Date(2026, 4, 1);
  expect(search({ text: 'a', from: from(), tags: ['x'] })).toBe(
    search({ tags: ['x'], from: from(), text: 'a' }),
  );
  expect(search({ text: 'a', from: undefined })).toBe(search({ text: 'a' }));
  expect(search({ text: 'a' })).not.toBe(search({ text: 'b' }));

  const byObject = family((order: { id: number }) => provider('detail', () => order.id), identityOf);
  const order = { id: 1 };
  expect(byObject(order)).toBe(byObject(order));
  expect(byObject(order)).not.toBe(byObject({ id: 1 }));

  const first = container.read(search({ text: 'a' }));
  const second = container.read(search({ text: 'b' }));
  container.invalidate(search({ text: 'a' }));
  expect(container.read(search({ text: 'a' }))).not.toBe(first);
  expect(container.read(search({ text: 'b' }))).toBe(second);
  container.invalidate(search);
  expect(container.read(search({ text: 'b' }))).not.toBe(second);
  container.reset(search);
  expect(container.exists(search)).toBe(false);
});

test('the root binds values and functions that watch; what nobody bound says so, and who asked', () => {
  const address = cell('address', 'https://a');
  const client = port<{ address: string }>('Client');
  const repository = port<{ load(): string }>('OrderRepository');
  const orders = provider('orders', (ref) => ref.watch(repository).load());
  const container = new Container([
    overrideWith(client, (ref) => ({ address: ref.watch(address) })),
    override(orders, 'none'),
  ]);
  container.notifier(address).set('https://b');
  expect(container.read(client).address).toBe('https://b');
  // The bound value replaces the build of `orders`, which would fail here because nobody bound the
  // repository.
  expect(container.read(orders)).toBe('none');

  const page = provider('page', (ref) => ref.watch(orders));
  expect(() => new Container().read(page)).toThrow(
    expect.objectContaining({
      message: 'OrderRepository 未配置',
      cause: 'needed by page → orders → OrderRepository',
    }),
  );
});

test('providers that need each other are named, also when they find out after an await', async () => {
  const container = new Container();
  const a = provider('a', (ref): number => ref.watch(b));
  const b = provider('b', (ref): number => ref.watch(c));
  const c = provider('c', (ref): number => ref.watch(a));
  expect(() => container.read(a)).toThrow('Providers need each other: a → b → c → a');

  // After the `await` the build has already returned its loading value, so the check for a value
  // being made can't catch this circle. Unnoticed, the two would wait for each other forever.
  const left = asyncProvider('left', async (ref): Promise<number> => {
    await Promise.resolve();
    return ref.need(right);
  });
  const right = asyncProvider('right', async (ref): Promise<number> => {
    await Promise.resolve();
    return ref.need(left);
  });
  // Either side may be the one that finds out, so the pattern accepts both names at the head of
  // the chain.
  await expect(container.outcome(left)).rejects.toThrow(/Providers need each other: (left|right) → /);
});

test('a provider can follow who listens to it', () => {
  const container = new Container();
  const events: (ListenerEvent | boolean)[] = [];
  const followed = provider('followed', (ref) => {
    events.push(ref.paused);
    ref.onListeners((event) => events.push(event));
    return AsyncValue.of(1);
  });
  const stops = [container.listen(followed, () => {}), container.listen(followed, () => {})];
  for (const stop of stops) stop();
  // The first `true` comes from the build, which runs before the first listener has joined.
  // `resumed` precedes the first `added`, and `paused` follows the last `removed`; the second
  // listener causes neither.
  expect(events).toEqual([true, 'resumed', 'added', 'added', 'removed', 'removed', 'paused']);
});
