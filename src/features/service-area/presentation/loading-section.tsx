/*
 * Shows a card with a spinner while a provider loads, and with the error and a retry button once
 * it has failed. It doesn't look at a loaded value, so the caller has to stop rendering it when
 * there is one; otherwise it would go on showing progress.
 */
import { errorText } from '#core/errors/error-text.ts';
import { type AsyncValue, type Provider, useProviders, useValue } from '#runtime/providers/index.ts';
import { CorvaneButton } from '#shared/ui/buttons/corvane-button.tsx';
import { useAction } from '#shared/ui/buttons/use-action.ts';
import { CorvaneIcon } from '#shared/ui/icons/corvane-icon.tsx';
import { CorvaneCircularProgress } from '#shared/ui/states/corvane-circular-progress.tsx';
import { CorvaneSurfaceCard } from '#shared/ui/surfaces/corvane-surface-card.tsx';
import styles from './worker-travel-management-page.module.css';

interface LoadingSectionProps {
  from: Provider<AsyncValue<unknown>>;
  /** What is loading: "正在加载服务范围". */
  progress: string;
  /** Without it the failure is told as it is. */
  failure?: string;
}

/** Stands for settings that load or couldn't be loaded, and leads to another try. */
export function LoadingSection({ from, progress, failure }: LoadingSectionProps) {
  const providers = useProviders();
  const { hasError, error } = useValue(from);
  // The failure handler is empty because a failed reload shows up in the provider's own error,
  // which this card displays anyway.
  const reload = useAction(
    async () => void (await providers.refresh(from)),
    () => {},
  );
  // The old error may still be there during a retry, so a running reload counts as loading and
  // hides the button.
  const isLoading = !hasError || reload.isBusy;
  return (
    <CorvaneSurfaceCard padding={16} className={styles.loading}>
      {isLoading ? (
        <CorvaneCircularProgress size={20} strokeWidth={2} label="" />
      ) : (
        <CorvaneIcon icon="error" size={20} color="error" />
      )}
      <div role="status" className={styles.loadingText}>
        {isLoading ? progress : (failure ?? errorText(error))}
      </div>
      {!isLoading && (
        <CorvaneButton type="text" size="small" label="重新加载" onPressed={() => void reload.run()} />
      )}
    </CorvaneSurfaceCard>
  );
}
