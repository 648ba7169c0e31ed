// @vitest-environment happy-dom
import { act, type ReactNode, StrictMode, Suspense, startTransition, use } from 'react';
import { flushSync } from 'react-dom';
import { createRoot, type Root } from 'react-dom/client';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import {
  asyncProvider,
  Container,
  type Listener,
  ListenerActivity,
  Notifier,
  notifier,
  type Provider,
  ProviderScope,
  provider,
  useListen,
  useProviders,
  useValue,
} from './index.ts';

class Count extends Notifier<number> {
  build() {
    return 0;
  }
}
/**
 * Both are mere recipes at module level; the values live in the container that each test makes
 * anew, so counting starts at 0 every time.
 */
const count = notifier('count', () => new Count());
const double = provider('double', (ref) => ref.watch(count) * 2);

interface TextProps<S> {
  of: Provider<S>;
  pick?: (state: S) => unknown;
  /** Hears of each render. */
  drawn?: (text: string) => void;
  slow?: boolean;
}

/**
 * Draws what was picked as JSON. While a load has no value yet, JSON.stringify returns undefined
 * and the paragraph stays empty.
 */
function Text<S>({ of, pick = (state) => state, drawn, slow }: TextProps<S>) {
  const text = JSON.stringify(useValue(of, pick));
  // Blocks for 6 ms, longer than React's time slice, so that a render in a transition has to pause
  // between two of these.
  for (const start = performance.now(); slow && performance.now() < start + 6; );
  drawn?.(text);
  return <p>{text}</p>;
}

function Listening<S>({ of, listener }: { of: Provider<S>; listener: Listener<S> }) {
  useListen(of, listener);
  return null;
}

/**
 * Mounts its children only once the count is above 0; until then nothing inside watches anything.
 */
function OnceCounted({ children }: { children: ReactNode }) {
  return useValue(count) > 0 && children;
}

function AddButton() {
  const container = useProviders();
  return <button type="button" onClick={() => container.notifier(count).state++} />;
}

/**
 * Suspends until the promise resolves. It must be made outside the render, since a new one each
 * time would suspend again.
 */
function Chunk({ promise }: { promise: Promise<string> }) {
  return use(promise);
}

let container: Container;
let root: Root;
let page: HTMLElement;

beforeEach(() => {
  container = new Container();
  page = document.createElement('div');
  root = createRoot(page);
});
afterEach(async () => {
  // Unmounts first, so that the components unsubscribe while their container still works.
  await show(null);
  container.dispose();
});

const inScope = (content: ReactNode) => <ProviderScope container={container}>{content}</ProviderScope>;

/** Acts, and has React and the container finish what follows from it. */
async function after(action: () => void) {
  // Set only while acting: some tests update outside of `act` on purpose, to have React and the
  // batches run at their own pace.
  vi.stubGlobal('IS_REACT_ACT_ENVIRONMENT', true);
  await act(async () => action());
  // The first `act` runs the action and its effects; this one runs the batch that is due, so that
  // the renders it causes are finished too.
  await act(async () => container.flush());
  vi.unstubAllGlobals();
}

const show = (content: ReactNode) => after(() => root.render(inScope(content)));

/**
 * Outside of `after` this leaves the batch pending, which tests use to look at the time in
 * between.
 */
const publish = (state: number) => {
  container.notifier(count).state = state;
};

test('screens are notified in one batch, soon; until then every render sees the last one', async () => {
  const drawn = vi.fn();
  // The same elements are rendered twice, so React skips them the second time, and `drawn` hears
  // only of renders that the batch causes.
  const texts = [<Text key="1" of={count} drawn={drawn} />, <Text key="2" of={double} drawn={drawn} />];
  await show(texts);
  drawn.mockClear();
  publish(1);
  publish(2);
  expect(container.read(double)).toBe(4);
  flushSync(() => root.render(inScope([...texts, <Text key="3" of={double} />])));
  // Even the third text, mounted after both changes, shows 0 although the container already
  // answers 4: it must agree with its neighbours until the batch.
  expect(page.textContent).toBe('000');
  await vi.waitFor(() => expect(page.textContent).toBe('244'));
  expect(drawn.mock.calls).toEqual([['2'], ['4']]);
});

test('components that React renders in slices never disagree', async () => {
  const pictures = new Set<string>();
  new MutationObserver(() => pictures.add(page.textContent)).observe(page, {
    childList: true,
    subtree: true,
  });
  const keys = ['a', 'b', 'c', 'd', 'e', 'f', 'g', 'h'];
  const drawn = vi.fn();
  // Not within `after`, because `act` would finish the render without a pause.
  startTransition(() =>
    root.render(inScope(keys.map((key) => <Text key={key} of={count} drawn={drawn} slow />))),
  );
  // Eight components take about 48 ms in all, so the default polling of 50 ms could miss the
  // middle of the render.
  await vi.waitFor(() => expect(drawn).toHaveBeenCalled(), { interval: 1 });
  // Proves that the change below arrives halfway through the render.
  expect(drawn.mock.calls.length).toBeLessThan(keys.length);
  publish(1);
  await vi.waitFor(() => expect(page.textContent).toBe('11111111'));
  // A picture such as 00001111 has two different characters and would be a disagreement; 11111111
  // has one.
  expect([...pictures].filter((picture) => new Set(picture).size > 1)).toEqual([]);
});

test('a component renders only when what it picked has changed', async () => {
  const drawn = vi.fn();
  await show([
    <Text key="1" of={count} pick={(state) => state > 0} drawn={drawn} />,
    <Text key="2" of={count} pick={(state) => ({ odd: state % 2 === 1 })} />,
  ]);
  await after(() => publish(1));
  await after(() => publish(2));
  expect(page.textContent).toBe('true{"odd":false}');
  // From 0 to 1 the pick turns true; from 1 to 2 it stays true, so there is no third render.
  expect(drawn.mock.calls).toEqual([['false'], ['true']]);
});

test('a value passes from the listener who leaves to the screen that comes', async () => {
  const load = vi.fn(async () => 'loaded');
  const orders = asyncProvider('orders', load);
  await show(
    <OnceCounted>
      <Text of={orders} pick={({ value }) => value} />
    </OnceCounted>,
  );
  const leave = container.listen(orders, () => {});
  await vi.waitFor(() => expect(container.read(orders).value).toBe('loaded'));
  publish(1);
  // Now nobody listens, and the screen comes only with the batch. A second load would show that
  // the value was lost in this gap.
  leave();
  await vi.waitFor(() => expect(page.textContent).toBe('"loaded"'));
  expect(load).toHaveBeenCalledOnce();
});

test('no load starts twice, neither in strict mode nor while the rest of a page is awaited', async () => {
  const load = vi.fn(async () => 'loaded');
  const orders = asyncProvider('orders', load);
  let arrive: (text: string) => void = () => {};
  const chunk = new Promise<string>((resolve) => {
    arrive = resolve;
  });
  await show(
    <StrictMode>
      <Suspense fallback="…">
        <Text of={orders} pick={({ value }) => value} />
        <Chunk promise={chunk} />
      </Suspense>
    </StrictMode>,
  );
  // Text has rendered but can't subscribe while its sibling suspends, so the load has to outlast
  // this wait without a subscriber.
  await new Promise((resolve) => setTimeout(resolve, 50));
  expect(page.textContent).toBe('…');
  await after(() => arrive('chunk'));
  expect(page.textContent).toBe('"loaded"chunk');
  expect(load).toHaveBeenCalledTimes(1);
  await show(null);
  // What carried the value over the wait mustn't keep it for good.
  await vi.waitFor(() => expect(container.exists(orders)).toBe(false));
});

test('a covered page draws nothing and loads nothing; it has caught up when it shows', async () => {
  const load = vi.fn(async (state: number) => state * 10);
  const orders = asyncProvider('orders', (ref) => load(ref.watch(count)));
  const [drawn, listener] = [vi.fn(), vi.fn()];
  // The inner activity stays active throughout, so only the covered outer one can silence what is
  // inside.
  const pages = (active: boolean) => [
    <Text key="top" of={count} />,
    <ListenerActivity key="page" active={active}>
      <ListenerActivity active>
        <Text of={count} drawn={drawn} />
        <Text of={orders} pick={({ value }) => value} drawn={drawn} />
        <Listening of={count} listener={listener} />
      </ListenerActivity>
    </ListenerActivity>,
  ];
  await show(pages(true));
  await show(pages(false));
  expect(page.textContent).toBe('000');
  drawn.mockClear();

  await after(() => publish(1));
  await after(() => publish(2));
  expect(page.textContent).toBe('200');
  expect([drawn, listener].map((spy) => spy.mock.calls)).toEqual([[], []]);

  await show(pages(true));
  expect(page.textContent).toBe('2220');
  // The state 1 came and went while covered, so nothing was loaded for it.
  expect(load.mock.calls).toEqual([[0], [2]]);
  // One call for both changes, with the value last seen before the cover as the previous one.
  expect(listener.mock.calls).toEqual([[2, 0]]);
});

test('handlers reach the container, and a missing scope is named', async () => {
  await show([<Text key="1" of={count} />, <AddButton key="2" />]);
  await after(() => page.querySelector('button')?.click());
  expect(page.textContent).toBe('1');
  const silence = vi.spyOn(console, 'error').mockImplementation(() => {});
  // Renders without `inScope`, so `useProviders` throws during the render and `act` passes the
  // error on.
  await expect(after(() => root.render(<AddButton />))).rejects.toThrow('<ProviderScope>');
  silence.mockRestore();
});
