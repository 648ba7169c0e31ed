/*
 * Builds the root of the app: a startup gate around the navigation view, whose root page is picked
 * from a fixed table by the first-screen value. When the gate reports that it is done, the
 * lifecycle notifier is told and fetching ahead begins. A context hands the navigation view what
 * to draw while a page loads or after it failed, which is either an offer to reload the app or a
 * page with a retry. Failed sign-outs are reported from here too, whichever page is open.
 */
import { useEffect } from 'react';
import { RestartNeeded } from '#core/network/load-piece.ts';
import { networkRecoveryEventsProvider } from '#core/network/network-recovery.ts';
import { authProvider } from '#features/auth/providers.ts';
import { authRecoveryPage, loginPage } from '#features/auth/routes.ts';
import { fetchAhead } from '#runtime/fetch-ahead.ts';
import {
  connectBackButton,
  InnerRoute,
  NavigationView,
  PageLoadError,
  type RouteFallbacks,
  RouteFallbacksContext,
  routeStackProvider,
} from '#runtime/navigation/index.ts';
import { useListen, useProviders, useValue } from '#runtime/providers/index.ts';
import { AnnouncementsOverlay } from '#shared/ui/announcements/announcements-overlay.tsx';
import { CorvaneAppBar } from '#shared/ui/bars/corvane-app-bar.tsx';
import { CorvanePage } from '#shared/ui/bars/corvane-page.tsx';
import { CorvaneErrorState } from '#shared/ui/states/corvane-error-state.tsx';
import { CorvaneProgress } from '#shared/ui/states/corvane-progress.tsx';
import { CorvaneToast } from '#shared/ui/toast/corvane-toast.ts';
import { CorvaneToastOverlay } from '#shared/ui/toast/corvane-toast-overlay.tsx';
import styles from './customer-app.module.css';
import { customerAppLifecycleProvider } from './lifecycle/customer-app-lifecycle.ts';
import { CustomerShell } from './shells/customer-shell.tsx';
import { WorkerShell } from './shells/worker-shell.tsx';
import { AppSplash } from './startup/app-splash.tsx';
import { AppStartupGate } from './startup/app-startup-gate.tsx';
import { firstScreenProvider } from './startup/first-screen.ts';

/**
 * The elements are created once, when the module loads, so a redraw of CustomerApp passes on the
 * same element for the same screen. Each value of firstScreenProvider needs a key here, because
 * the lookup has no fallback.
 */
const firstScreens = {
  splash: <AppSplash />,
  recovery: authRecoveryPage(),
  // Whoever has signed in isn't there any more.
  login: <InnerRoute>{loginPage()}</InnerRoute>,
  customerShell: <CustomerShell />,
  workerShell: <WorkerShell />,
};

const overlay = (
  <>
    <CorvaneToastOverlay />
    <AnnouncementsOverlay />
  </>
);

/** The root of the real app. */
export function CustomerApp() {
  const providers = useProviders();
  const routes = providers.notifier(routeStackProvider);
  const lifecycle = providers.notifier(customerAppLifecycleProvider);
  const firstScreen = useValue(firstScreenProvider);
  // What connectBackButton returns becomes the cleanup of the effect, run on unmount or before
  // another route stack is connected.
  useEffect(() => connectBackButton(routes), [routes]);
  useListen(authProvider, ({ logoutError }, previous) => {
    // The auth state also changes for other reasons while an old error is still in it. Comparing
    // with the previous state shows one error object once, and a second failure with a new object
    // is shown again.
    if (logoutError && logoutError !== previous?.logoutError) CorvaneToast.error(logoutError.message);
  });
  // The lifecycle comes first, as its device reports, pushes and waiting notifications are held
  // back until this call. Fetching ahead is not waited for.
  const completeStartup = () => {
    lifecycle.completeStartup();
    void fetchAhead();
  };
  return (
    <AppStartupGate onComplete={completeStartup}>
      <RouteFallbacksContext value={pageFallbacks}>
        <NavigationView root={firstScreens[firstScreen]} overlay={overlay} />
      </RouteFallbacksContext>
    </AppStartupGate>
  );
}

/** Shown instead of a page while its code loads, and when that or its rendering failed. */
const pageFallbacks: RouteFallbacks = {
  loading: (
    <div className={styles.loading}>
      <CorvaneProgress />
    </div>
  ),
  // The reason to restart arrives wrapped, as the cause of a PageLoadError. A PageLoadError with
  // another cause counts as missing code, and any other error as a failure of the page itself.
  failed: (retry, error) =>
    error instanceof PageLoadError && error.cause instanceof RestartNeeded ? (
      <RestartOffer />
    ) : (
      <PageFailure retry={retry} isCodeMissing={error instanceof PageLoadError} />
    ),
};

const RestartOffer = () => (
  <CorvanePage appBar={<CorvaneAppBar />}>
    <CorvaneErrorState
      type="updated"
      title="应用已更新"
      message="重新打开后即可继续使用"
      actionLabel="重新打开"
      onAction={() => location.reload()}
    />
  </CorvanePage>
);

function PageFailure({ retry, isCodeMissing }: { retry: () => void; isCodeMissing: boolean }) {
  const onNetworkRecovery = useValue(networkRecoveryEventsProvider);
  // Missing code is requested again by itself once the network is back. After other errors a new
  // connection changes nothing, so the page waits for the button.
  useEffect(
    () => (isCodeMissing ? onNetworkRecovery(retry) : undefined),
    [isCodeMissing, onNetworkRecovery, retry],
  );
  return (
    <CorvanePage appBar={<CorvaneAppBar />}>
      <CorvaneErrorState
        title="页面加载失败"
        message={isCodeMissing ? '请检查网络后重试' : '请稍后重试'}
        actionLabel="重新加载"
        onAction={retry}
      />
    </CorvanePage>
  );
}
