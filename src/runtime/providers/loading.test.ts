import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import {
  AsyncNotifier,
  AsyncValue,
  asyncProvider,
  Container,
  followed,
  Notifier,
  notifier,
  type Provider,
  provider,
  type Ref,
} from './index.ts';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

/** A backend whose answers the test gives one by one. */
class Backend<T> {
  readonly calls: { answer: (value: T) => Promise<void>; fail: (error: unknown) => Promise<void> }[] = [];

  readonly load = () =>
    new Promise<T>((resolve, reject) => {
      const settled = (settle: () => void) => {
        settle();
        return vi.advanceTimersByTimeAsync(0).then(() => {});
      };
      this.calls.push({
        answer: (value) => settled(() => resolve(value)),
        fail: (error) => settled(() => reject(error)),
      });
    });
}

class Switch extends Notifier<string> {
  build() {
    return 'a';
  }
}
const source = notifier('source', () => new Switch());

/** The sides of a value in short: "value/error loading retrying". */
function sides(value: AsyncValue<unknown>) {
  const flags = `${value.loading ? ' loading' : ''}${value.retrying ? ' retrying' : ''}`;
  return `${value.hasValue ? value.value : '-'}/${value.hasError ? (value.error as Error).message : '-'}${flags}`;
}

function listening<T>(provider: Provider<AsyncValue<T>>) {
  const container = new Container();
  const log: string[] = [];
  container.listen(provider, (next) => log.push(sides(next)), true);
  return { container, log };
}

test('a reload and a failure keep the old value; only a reset forgets it', async () => {
  const backend = new Backend<string>();
  const orders = asyncProvider('orders', backend.load, { retry: false });
  const { container, log } = listening(orders);
  await backend.calls[0]?.answer('one');
  container.invalidate(orders);
  container.flush();
  await backend.calls[1]?.fail(new Error('lost'));
  container.reset(orders);
  container.flush();
  await backend.calls[2]?.answer('two');
  expect(log).toEqual(['-/- loading', 'one/-', 'one/- loading', 'one/lost', '-/- loading', 'two/-']);
  const shown = container.read(orders).match({ value: (text) => text, error: String, loading: () => '…' });
  expect(shown).toBe('two');
});

test('a failed load is tried again up to ten times, with longer and longer pauses', async () => {
  const starts: number[] = [];
  const load = vi.fn(async () => {
    starts.push(Date.now());
    throw new Error('lost');
  });
  const { log } = listening(asyncProvider('orders', load));
  await vi.advanceTimersByTimeAsync(60_000);
  const pauses = starts
    .slice(1)
    .map((start, index) => Math.round((start - (starts[index] ?? 0)) / 100) * 100);
  expect(pauses).toEqual([200, 400, 800, 1600, 3200, 6400, 6400, 6400, 6400, 6400]);
  expect(log.slice(0, 4)).toEqual([
    '-/- loading',
    '-/lost retrying',
    '-/lost loading retrying',
    '-/lost retrying',
  ]);
  expect(log.at(-1)).toBe('-/lost');
});

test('a load that shows an older value meanwhile is no success: the pauses grow, until the account changes', async () => {
  const load = vi.fn(() => Promise.reject(new Error('lost')));
  const account = provider('account', () => ({}));
  class Orders extends AsyncNotifier<string> {
    build() {
      this.ref.watch(account);
      this.state = AsyncValue.of('stored').toLoading();
      return load();
    }
  }
  const { container } = listening(notifier('orders', () => new Orders()));
  await vi.advanceTimersByTimeAsync(60_000);
  expect(load).toHaveBeenCalledTimes(11);
  container.reset(account);
  await vi.advanceTimersByTimeAsync(60_000);
  expect(load).toHaveBeenCalledTimes(22);
});

test('not every failure is tried again', async () => {
  const gone = Object.assign(new Error('gone'), { code: 'GONE' });
  const loads = {
    'a programming error': [new TypeError('x is undefined'), undefined, 1],
    'switched off': [new Error('lost'), false, 1],
    'decided per error: no': [gone, (error: unknown) => error !== gone, 1],
    'decided per error: yes': [new Error('lost'), (error: unknown) => error !== gone, 2],
  } as const;
  for (const [name, [error, retry, tries]] of Object.entries(loads)) {
    const load = vi.fn(() => Promise.reject(error));
    listening(asyncProvider(name, load, { retry }));
    await vi.advanceTimersByTimeAsync(300);
    expect(load, name).toHaveBeenCalledTimes(tries);
  }
});

test('whoever watches a failed load fails with it, and is rebuilt when that one is tried again', async () => {
  const load = vi.fn(async () => {
    if (load.mock.calls.length === 1) throw new Error('lost');
    return 2;
  });
  const inner = asyncProvider('inner', load);
  const build = vi.fn();
  const outer = asyncProvider('outer', async (ref) => {
    build();
    return (await ref.need(inner)) * 10;
  });
  const { log } = listening(outer);
  await vi.advanceTimersByTimeAsync(1_000);
  expect(log).toEqual(['-/- loading', '-/lost', '-/lost loading', '20/-']);
  expect(build).toHaveBeenCalledTimes(2);
});

test('loading again what failed with its source loads the source again', async () => {
  const load = vi.fn(() => Promise.reject<number>(new Error('lost')));
  const inner = asyncProvider('inner', load, { retry: false });
  const outer = asyncProvider('outer', async (ref) => (await ref.need(inner)) * 10);
  const { container } = listening(outer);
  await vi.advanceTimersByTimeAsync(60_000);
  expect(load).toHaveBeenCalledTimes(1);
  load.mockResolvedValue(2);
  expect(await container.refresh(outer)).toBe(20);
});

test('a newer published value ends the waiting retry', async () => {
  const load = vi.fn(() => Promise.reject(new Error('lost')));
  class Orders extends AsyncNotifier<string> {
    build() {
      return load();
    }
  }
  const orders = notifier('orders', () => new Orders());
  const { container } = listening(orders);
  await vi.advanceTimersByTimeAsync(100);
  container.notifier(orders).state = AsyncValue.of('from the socket');
  await vi.advanceTimersByTimeAsync(60_000);
  expect(load).toHaveBeenCalledTimes(1);
  expect(sides(container.read(orders))).toBe('from the socket/-');
});

test('refresh and outcome give the result of one try and keep the value until then', async () => {
  const container = new Container();
  const backend = new Backend<string>();
  const orders = asyncProvider('orders', backend.load);
  const first = container.outcome(orders);
  await vi.advanceTimersByTimeAsync(1_000);
  const anew = container.refresh(orders);
  expect(backend.calls).toHaveLength(2);
  await backend.calls[0]?.answer('overtaken');
  await backend.calls[1]?.answer('newest');
  expect(await Promise.all([first, anew])).toEqual(['newest', 'newest']);

  const failing = container.refresh(orders);
  await backend.calls[2]?.fail(new Error('lost'));
  await expect(failing).rejects.toThrow('lost');
  await vi.advanceTimersByTimeAsync(1_000);
  expect(container.exists(orders)).toBe(false);
  expect(backend.calls).toHaveLength(3);
});

test('a load may watch after an await: its sources live on, and only the newest build counts', async () => {
  const backend = new Backend<string>();
  const opened = vi.fn();
  const connection = provider('connection', () => opened());
  const orders = asyncProvider('orders', async (ref) => {
    const key = ref.watch(source);
    const loaded = await backend.load();
    ref.watch(connection);
    return `${key} ${loaded} ${ref.alive}`;
  });
  const { container, log } = listening(orders);
  await backend.calls[0]?.answer('1');

  container.notifier(source).state = 'b';
  await vi.advanceTimersByTimeAsync(500);
  container.notifier(source).state = 'c';
  await vi.advanceTimersByTimeAsync(500);
  await backend.calls[2]?.answer('3');
  await backend.calls[1]?.answer('2');
  expect(log).toEqual(['-/- loading', 'a 1 true/-', 'a 1 true/- loading', 'c 3 true/-']);
  expect(opened).toHaveBeenCalledTimes(1);

  container.invalidate(connection);
  await vi.advanceTimersByTimeAsync(0);
  expect(backend.calls).toHaveLength(3);
});

test('what an overtaken load opens late is closed at once', async () => {
  const backend = new Backend<string>();
  const close = vi.fn();
  const file = asyncProvider('file', async (ref) => {
    await backend.load();
    ref.onDispose(close);
  });
  const { container } = listening(file);
  container.invalidate(file);
  container.flush();
  await backend.calls[0]?.answer('');
  expect(close).toHaveBeenCalledTimes(1);
  await backend.calls[1]?.answer('');
  expect(close).toHaveBeenCalledTimes(1);
});

test('a reset ends what runs for the one before, also while nobody looks', async () => {
  const backend = new Backend<string>();
  const refs: Ref[] = [];
  const chats = asyncProvider('chats', (ref) => {
    refs.push(ref);
    return backend.load();
  });
  const container = new Container();
  container.read(chats);
  refs[0]?.hold();
  container.reset(chats);
  expect(refs[0]?.alive).toBe(false);
  await backend.calls[0]?.answer('of the one before');
  expect(sides(container.read(chats))).toBe('-/- loading');
});

test('a reset also forgets what was loaded from the value, but nothing else', async () => {
  const backend = new Backend<string>();
  const account = provider('account', () => ({}));
  const title = provider('title', (ref) => ref.watch(account, () => '聊天'));
  const chats = asyncProvider('chats', (ref) => {
    ref.watch(account);
    return backend.load();
  });
  const unread = asyncProvider('unread', async (ref) => `unread in ${await ref.need(chats)}`);
  const headline = asyncProvider('headline', async (ref) => `${ref.watch(title)} ${await backend.load()}`);
  const { container, log } = listening(unread);
  container.listen(headline, () => {}, true);
  await backend.calls[0]?.answer('old');
  await backend.calls[1]?.answer('today');
  container.reset(account);
  container.flush();
  expect(log.at(-1)).toBe('-/- loading');
  container.invalidate(headline);
  expect(sides(container.read(headline))).toBe('聊天 today/- loading');
});

test('a notifier may publish what it knows while it loads the rest', async () => {
  const backend = new Backend<string>();
  class Orders extends AsyncNotifier<string> {
    async build() {
      this.state = AsyncValue.of('stored').toLoading();
      return backend.load();
    }
  }
  const { log } = listening(notifier('orders', () => new Orders()));
  await backend.calls[0]?.answer('fresh');
  expect(log).toEqual(['stored/- loading', 'fresh/-']);
});

test('a source speaks until it is closed, and is opened again after it failed', async () => {
  const close = vi.fn();
  const speak: { emit: (value: number) => void; fail: (error: unknown) => void }[] = [];
  const position = followed<number>('position', () => (emit, fail) => {
    speak.push({ emit, fail });
    if (speak.length === 2) emit(20);
    return close;
  });
  const { container, log } = listening(position);
  speak[0]?.emit(1);
  speak[0]?.fail(new Error('lost'));
  await vi.advanceTimersByTimeAsync(300);
  speak[0]?.emit(2);
  expect(close).toHaveBeenCalledTimes(1);
  expect(log).toEqual(['-/- loading', '1/-', '1/lost retrying', '20/-']);
  container.dispose();
  expect(close).toHaveBeenCalledTimes(2);
});
