import { appVersionLifecycleProvider } from '#features/app-version/providers.ts';
import { showAppVersionUpdateDialog } from '#features/app-version/routes.ts';
import { type AuthState, authProvider, realtimeConnectionManagerProvider } from '#features/auth/providers.ts';
import { accountDeviceLifecycleProvider } from '#features/devices/providers.ts';
import { commitmentVideoDiagnosticsProvider } from '#features/onboarding/providers.ts';
import { workerOnboardingChangesProvider, workerProfileProvider } from '#features/profile/providers.ts';
import { PushNotificationNavigator, pushRegistrationLifecycleProvider } from '#features/push/providers.ts';
import { nextFrame } from '#runtime/frames.ts';
import { lifecycle } from '#runtime/lifecycle.ts';
import { routeStackProvider } from '#runtime/navigation/index.ts';
import { Notifier, notifier, type Provider } from '#runtime/providers/index.ts';
import { customerShellTabProvider } from '#shared/application/shell-tabs.ts';
import { firstScreenProvider } from '../startup/first-screen.ts';
import { accountNoticesProvider } from './account-notices.ts';
import { badgeUpkeepProvider } from './badge-upkeep.ts';
import { endedSessionNoticeProvider } from './ended-session-notice.ts';
import { PushOpenings } from './push-openings.ts';
import { VersionPrompts } from './version-prompts.ts';

/**
 * What the app does by itself: when it has started, when somebody signs in or out, and when the person
 * returns to it. Its state is true once the start is over.
 */
export class CustomerAppLifecycle extends Notifier<boolean> {
  readonly #versions = new VersionPrompts({
    check: () => this.ref.read(appVersionLifecycleProvider).check(),
    show: (found) => showAppVersionUpdateDialog(this.#routes.byItself, found),
  });

  readonly #openings = new PushOpenings({
    canOpen: () => this.state && this.#session !== undefined && !this.#versions.isBlocking,
    open: (opening) => {
      const session = this.#session;
      const isWanted = () => session === this.#session && !this.#versions.isBlocking;
      return PushNotificationNavigator.open(this.ref, this.#routes, opening, isWanted);
    },
  });

  /** The account that the providers hold data of. */
  #dataOwner?: string;

  override build() {
    const { ref } = this;
    ref.listen(
      authProvider,
      (state, previous) => {
        if (!previous || state.session !== previous.session) this.#follow(state, previous);
      },
      true,
    );
    // What was loaded while nobody was signed in is reset with the login page, not before: its buttons would vanish.
    ref.listen(firstScreenProvider, (_, previous) => {
      if (previous === 'login') this.#reset(ref.unkept().filter((each) => !isKeptUntilSignOut(each)));
    });
    ref.listen(accountNoticesProvider, () => {}, true);
    ref.listen(badgeUpkeepProvider, () => {}, true);
    ref.listen(endedSessionNoticeProvider, () => {}, true);
    ref.onDispose(ref.read(workerOnboardingChangesProvider)(() => this.#refreshOnboarding()));
    ref.onDispose(lifecycle.listen((state) => state === 'resumed' && this.#resume()));

    const push = ref.read(pushRegistrationLifecycleProvider);
    push.setNotificationOpenHandler((opening) => this.#openings.add(opening));
    ref.onDispose(() => push.setNotificationOpenHandler(undefined));
    return false;
  }

  /** To be called when the splash has gone. */
  completeStartup() {
    this.state = true;
    this.#serveAccount();
    this.#openings.proceed();
    this.#checkVersion();
  }

  #resume() {
    this.#refreshOnboarding();
    this.#serveAccount();
    this.#checkVersion();
  }

  /** A new sign-in of the same person counts too: a realtime connection belongs to one sign-in. */
  #follow({ session }: AuthState, previous: AuthState | undefined) {
    const accountId = session?.accountId;
    this.ref.read(realtimeConnectionManagerProvider)?.bindAccount(accountId);
    if (accountId !== previous?.session?.accountId) {
      // The login page already belongs to whoever comes.
      if (previous?.session) this.ref.beginEra();
      this.#openings.clear();
      if (accountId === undefined) void this.#resetAfterSignOut();
      else {
        if (this.#dataOwner !== undefined) this.#reset(this.ref.unkept());
        // Whoever signs in begins to use this at once, and it is theirs from then on.
        else if (previous?.status === 'unauthenticated') {
          this.#reset(this.ref.unkept().filter(isKeptUntilSignOut));
        }
        this.#dataOwner = accountId;
      }
    }
    this.#serveAccount();
  }

  /**
   * The page from which the person signed out may still show a notice, so it is closed one frame later. While it moves
   * out it is still drawn, from what it had.
   */
  async #resetAfterSignOut() {
    // Listed now: the login page, which is shown by then, keeps what it has begun to load.
    const previousData = this.ref.unkept();
    await nextFrame();
    if (this.#session) return;
    this.#routes.popToFirst();
    // What a permission is for was said to whoever has gone.
    this.#routes.routes.find(({ name }) => name === 'permissionExplanation')?.close();
    this.ref.notifier(customerShellTabProvider).select('home');
    await this.#routes.cleared();
    if (this.#session) return;
    this.#reset(previousData);
    this.#dataOwner = undefined;
  }

  #reset(providers: readonly Provider<unknown>[]) {
    for (const provider of providers) this.ref.reset(provider);
  }

  /** Reports the device and registers it for pushes, or stops when nobody is signed in. */
  #serveAccount() {
    if (!this.state) return;
    const { ref } = this;
    const session = this.#session;
    for (const service of [
      ref.read(accountDeviceLifecycleProvider),
      ref.read(pushRegistrationLifecycleProvider),
    ]) {
      if (session) service.activate(session.accountId).catch(report);
      else service.suspend();
    }
    void ref.read(commitmentVideoDiagnosticsProvider)?.flush();
  }

  #checkVersion() {
    if (this.state) this.#versions.check().catch(report);
  }

  #refreshOnboarding() {
    if (this.ref.exists(workerProfileProvider))
      void this.ref.notifier(workerProfileProvider).refreshQuietly();
  }

  get #session() {
    return this.ref.read(authProvider).session;
  }

  get #routes() {
    return this.ref.notifier(routeStackProvider);
  }
}

const isKeptUntilSignOut = ({ keep }: Provider<unknown>) => keep === 'untilSignOut';

/** Nobody waits for what runs in the background, and the next occasion tries it again. */
const report = (error: unknown) => console.warn('Something in the background failed', error);

export const customerAppLifecycleProvider = notifier(
  'customerAppLifecycle',
  () => new CustomerAppLifecycle(),
  {
    keep: true,
  },
);
