import { withTimeLimit } from '#core/errors/time-limit.ts';
import { appModeProvider } from '#features/app-mode/providers.ts';
import { authProvider } from '#features/auth/providers.ts';
import { homeDataSettledProvider } from '#features/home/providers.ts';
import { files } from '#platform/files/index.ts';
import { asyncProvider, Notifier, notifier, provider } from '#runtime/providers/index.ts';
import { startupLoadsProvider } from '#shared/application/feature-slots.ts';

export type FirstScreen = 'splash' | 'recovery' | 'login' | 'customerShell' | 'workerShell';

const longestLocalStartMs = 300;

/** What the first screens read from the device. If that takes long, they are shown without it. */
const localStartupProvider = asyncProvider(
  'localStartup',
  async (ref) => {
    void files.sweepTemporary().catch((error) => console.warn('Temporary files stay', error));
    const loads = ref.read(startupLoadsProvider).map((load) => load());
    await withTimeLimit(longestLocalStartMs, Promise.all(loads)).catch((error) =>
      console.warn('App local initialization failed', error),
    );
  },
  { keep: true, retry: false },
);

class FirstScreenController extends Notifier<FirstScreen> {
  #shown: FirstScreen = 'splash';

  override build() {
    this.#shown = this.#find() ?? this.#shown;
    return this.#shown;
  }

  /** `undefined` while the account's mode is being read: the screen stays as it is. */
  #find(): FirstScreen | undefined {
    const { ref } = this;
    const { hasValue: localReady } = ref.watch(localStartupProvider);
    const status = ref.watch(authProvider, (state) => state.status);
    if (!localReady || status === 'initializing') return 'splash';
    if (status === 'recoveryFailed') return 'recovery';
    if (status === 'unauthenticated') return 'login';
    const { value: mode, loading } = ref.watch(appModeProvider);
    if (loading) return undefined;
    return mode === 'worker' ? 'workerShell' : 'customerShell';
  }
}

/** What lies beneath all pushed pages. It follows the account for the whole life of the app. */
export const firstScreenProvider = notifier('firstScreen', () => new FirstScreenController(), { keep: true });

/** `canEnter`: the first screen is known. `ready`: it also has its data. */
export const startupProgressProvider = provider('startupProgress', (ref) => {
  const screen = ref.watch(firstScreenProvider);
  const canEnter = screen !== 'splash';
  // Watched before the session is restored, so that the home page's data loads meanwhile; but not before it is known
  // what of it the device has.
  const localReady = ref.watch(localStartupProvider, ({ hasValue }) => hasValue);
  const homeDataSettled = localReady && ref.watch(homeDataSettledProvider);
  return { canEnter, ready: canEnter && (screen !== 'customerShell' || homeDataSettled) };
});
