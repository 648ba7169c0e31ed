import type { ReactNode } from 'react';
import { type AsyncValue, type Provider, useProviders, useValue } from '#runtime/providers/index.ts';
import { useAction } from '../buttons/use-action.ts';
import { CorvaneFetchErrorState } from './corvane-fetch-error-state.tsx';
import { CorvaneProgress } from './corvane-progress.tsx';

interface LoadedProps<T> {
  from: Provider<AsyncValue<T>>;
  /** The title of its failure: "订单加载失败". */
  failure: string;
  children: (value: T) => ReactNode;
}

/**
 * What a provider has loaded. Until then it shows progress, and after a failure the way to try again.
 *
 * ```tsx
 * <Loaded from={walletProvider} failure="钱包加载失败">{(wallet) => <Balance wallet={wallet} />}</Loaded>
 * ```
 */
export function Loaded<T>({ from, failure, children }: LoadedProps<T>) {
  const providers = useProviders();
  // A reset would also forget what others have made of it, such as the booking beneath a list of addresses.
  const loadAgain = useAction(
    async () => void (await providers.refresh(from)),
    () => {},
  );
  const progress = () => <CorvaneProgress />;
  return useValue(from).match({
    value: children,
    error: (error) =>
      loadAgain.isBusy ? (
        progress()
      ) : (
        <CorvaneFetchErrorState error={error} title={failure} onRetry={() => void loadAgain.run()} />
      ),
    loading: progress,
  });
}
