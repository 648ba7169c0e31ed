import { useEffect, useEffectEvent, useState } from 'react';
import { ApiException, isOutOfReach, isSessionExpired } from '#api/client/errors.ts';
import { errorText, requestFailures } from '#core/errors/error-text.ts';
import { networkRecoveryEventsProvider } from '#core/network/network-recovery.ts';
import { signInAgainProvider } from '#core/session/sign-out.ts';
import { useProviders, useValue } from '#runtime/providers/index.ts';
import { CorvaneErrorState, type CorvaneErrorType } from './corvane-error-state.tsx';
import { CorvaneProgress } from './corvane-progress.tsx';

interface CorvaneFetchErrorStateProps {
  error: unknown;
  /** What failed: "订单加载失败". */
  title: string;
  onRetry: () => void;
  compact?: boolean;
  /** What the person can't do before they sign in again. */
  whenExpired?: string;
}

/** Shown where a request failed. Where the session has run out, it offers to sign in again instead. */
export const CorvaneFetchErrorState = (props: CorvaneFetchErrorStateProps) =>
  isSessionExpired(props.error) ? (
    <SessionExpiredState compact={props.compact} message={props.whenExpired} />
  ) : (
    <RequestFailure {...props} />
  );

function RequestFailure({ error, title, onRetry, compact }: CorvaneFetchErrorStateProps) {
  const onNetworkRecovery = useValue(networkRecoveryEventsProvider);
  const retry = useEffectEvent(onRetry);
  // By then the load may have given up trying by itself.
  useEffect(() => onNetworkRecovery(() => retry()), [onNetworkRecovery]);
  return (
    <CorvaneErrorState
      {...explain(error)}
      title={title}
      compact={compact}
      actionLabel={compact ? '重试' : '重新加载'}
      onAction={onRetry}
    />
  );
}

/** The text and the picture for a failed request. */
export function explain(error: unknown): { message: string; type: CorvaneErrorType } {
  if (!(error instanceof ApiException)) {
    return { message: errorText(error, '请稍后重试', requestFailures), type: 'network' };
  }
  return { message: error.error.message, type: isOutOfReach(error) ? 'busy' : 'network' };
}

function SessionExpiredState({
  compact,
  message = '请重新登录后继续操作',
}: {
  compact: boolean | undefined;
  message: string | undefined;
}) {
  const providers = useProviders();
  const [signingOut, setSigningOut] = useState(false);
  const signOut = async () => {
    setSigningOut(true);
    await providers.read(signInAgainProvider)();
    setSigningOut(false);
  };
  if (signingOut) return <CorvaneProgress />;
  return (
    <CorvaneErrorState
      compact={compact}
      title="登录已失效"
      message={message}
      actionLabel="重新登录"
      onAction={() => void signOut()}
    />
  );
}
