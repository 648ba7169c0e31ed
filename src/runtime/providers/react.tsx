import {
  createContext,
  type ReactNode,
  useContext,
  useEffect,
  useEffectEvent,
  useLayoutEffect,
  useMemo,
  useSyncExternalStore,
} from 'react';
import { Activity } from './activity.ts';
import type { Container } from './container.ts';
import type { UnderWay } from './lane.ts';
import type { Provider } from './provider.ts';
import type { Listener, Providers } from './ref.ts';

const ContainerContext = createContext<Container | undefined>(undefined);
const ActivityContext = createContext(new Activity(true));

/** Provides a container to everything inside. */
export function ProviderScope({ container, children }: { container: Container; children?: ReactNode }) {
  return <ContainerContext value={container}>{children}</ContainerContext>;
}

/**
 * Says whether what is inside can be seen. While it can't, it draws nothing new, and what only it watches isn't
 * loaded; it catches up when it shows again.
 */
export function ListenerActivity({ active, children }: { active: boolean; children?: ReactNode }) {
  const parent = useContext(ActivityContext);
  // biome-ignore lint/correctness/useExhaustiveDependencies: `active` only says how it starts.
  const activity = useMemo(() => new Activity(active, parent), [parent]);
  useLayoutEffect(() => activity.follow(), [activity]);
  // Before the picture: a page that shows again never shows what was.
  useLayoutEffect(() => activity.show(active), [activity, active]);
  return <ActivityContext value={activity}>{children}</ActivityContext>;
}

/**
 * All providers, to call operations from event handlers. They are those of the account for which the component was
 * mounted: whatever it still does after a sign-out, it gets nothing of the next one.
 */
export function useProviders(): Providers {
  const container = useContainer();
  return useMemo(() => container.ofThisEra(), [container]);
}

/**
 * The value of a provider, or what `select` picks from it; the component renders again when that changes.
 *
 * ```tsx
 * const total = useValue(cart, (state) => state.total)
 * ```
 */
export function useValue<S>(provider: Provider<S>): S;
export function useValue<S, R>(provider: Provider<S>, select: (state: S) => R): R;
export function useValue<S>(provider: Provider<S>, select?: (state: S) => unknown): unknown {
  const view = useView(provider);
  return useSyncExternalStore(view.subscribe, select ? picking(view.value, select) : view.value);
}

/**
 * An optimistic update: the loaded value with the change in flight laid over it, so that a tap shows at once. There is no
 * rollback to write, since a refusal only takes the layer away. Nothing lies over what hasn't loaded yet.
 *
 * ```tsx
 * const isFollowing = usePending(follow.lane(accountId), relationship.isFollowing)
 * ```
 */
export function usePending<Shown>(lane: Provider<UnderWay<Shown> | undefined>, value: Shown): Shown;
export function usePending<Shown>(
  lane: Provider<UnderWay<Shown> | undefined>,
  value: Shown | undefined,
): Shown | undefined;
export function usePending<Shown>(lane: Provider<UnderWay<Shown> | undefined>, value: Shown | undefined) {
  const underWay = useValue(lane);
  return underWay && value !== undefined ? underWay.over(value) : value;
}

/**
 * Calls `listener` when a batch brings another value. Several changes in a row count as one, and so does whatever
 * happened while the component was covered.
 */
export function useListen<S>(provider: Provider<S>, listener: Listener<S>) {
  const view = useView(provider);
  const notify = useEffectEvent(listener);
  useEffect(() => {
    let current = view.value();
    return view.subscribe(() => {
      const previous = current;
      current = view.value();
      if (!Object.is(current, previous)) notify(current, previous);
    });
  }, [view]);
}

/**
 * Has the value made and kept while the component is there, without drawing anything of it: for what another part of the
 * page, or a tap, needs at once.
 */
export function useKept(provider: Provider<unknown>) {
  useListen(provider, () => {});
}

function useContainer(): Container {
  const container = useContext(ContainerContext);
  if (!container) throw new Error('There is no <ProviderScope> around this component');
  return container;
}

function useView<S>(provider: Provider<S>) {
  const container = useContainer();
  const activity = useContext(ActivityContext);
  return useMemo(() => container.view(provider, activity), [container, provider, activity]);
}

/** Picks once per value: React asks several times, and a new record each time would look like a change. */
function picking<S, R>(value: () => S, select: (state: S) => R): () => R {
  let last: { from: S; picked: R } | undefined;
  return () => {
    const from = value();
    if (!last || !Object.is(last.from, from)) last = { from, picked: select(from) };
    return last.picked;
  };
}
