import { StateError } from '#core/errors/state-error.ts';
import { appModeProvider } from '#features/app-mode/providers.ts';
import { loadOnce } from '#runtime/async/load-once.ts';
import { nextFrame } from '#runtime/frames.ts';
import type { Navigator, OpenPage } from '#runtime/navigation/index.ts';
import { type Providers, provider } from '#runtime/providers/index.ts';
import type { AppMode } from '#shared/application/app-mode.ts';
import { CorvaneToast } from '#shared/ui/toast/corvane-toast.ts';
import { notificationTargetsProvider } from '../domain/notification-target.ts';
import type { PushNotificationOpen } from '../domain/push-notification-open.ts';

/** Whether the person wants the page still; asked after every wait, since they may have signed out meanwhile. */
type IsWanted = () => boolean;

export const PushNotificationNavigator = {
  /**
   * Opens what a tapped notification is about, in the role that it is meant for. Shows a failure itself; `isWanted` is asked
   * after every wait.
   */
  async open(
    providers: Providers,
    navigator: Navigator,
    opening: PushNotificationOpen,
    isWanted: IsWanted,
  ): Promise<void> {
    try {
      const openPage = await providers.read(pushDestinationResolverProvider).resolve(opening, isWanted);
      if (isWanted()) openPage?.(navigator);
    } catch (error) {
      console.info('A notification could not be opened:', error instanceof Error ? error.name : typeof error);
      if (isWanted()) CorvaneToast.error(`该${targetOf(providers, opening)?.subject ?? '会话'}暂时无法打开`);
    }
  },
};

const targetOf = (providers: Providers, { type = '' }: PushNotificationOpen) =>
  providers.read(notificationTargetsProvider)[type];

/** Finds the page that a tapped notification is about, and brings the person into the role that it is meant for. */
export class PushDestinationResolver {
  readonly #providers: Providers;

  constructor(providers: Providers) {
    this.#providers = providers;
  }

  /** Returns `undefined` when the notification has no page or isn't wanted; throws when its page can't be opened. */
  async resolve(opening: PushNotificationOpen, isWanted: IsWanted): Promise<OpenPage | undefined> {
    const target = targetOf(this.#providers, opening);
    if (!target || !isWanted()) return undefined;
    const mode = loadOnce(async () => opening.targetMode ?? this.#providers.outcome(appModeProvider));
    const enter = loadOnce(async () => this.#switchTo(await mode(), isWanted));
    const open = await target.load(this.#providers, opening, { mode, enter });
    return open && (await enter()) ? open : undefined;
  }

  /** Switches to the role; returns whether that worked and the page is still wanted. */
  async #switchTo(mode: AppMode, isWanted: IsWanted): Promise<boolean> {
    if (!isWanted()) return false;
    // Whether somebody may work as a technician can change at any time, so the role is asked for again.
    if (mode === 'worker' || this.#providers.read(appModeProvider).value !== mode) {
      const entered = await this.#providers.notifier(appModeProvider).select(mode);
      if (!isWanted()) return false;
      if (!entered) throw new StateError('worker onboarding incomplete');
      // The page lies above the shell of its role.
      await nextFrame();
    }
    return isWanted();
  }
}

export const pushDestinationResolverProvider = provider(
  'pushDestinationResolver',
  (ref) => new PushDestinationResolver(ref),
  { keep: true },
);
