import { clientDeviceGroupProvider } from '#core/config/client-device-group.ts';
import { StateError } from '#core/errors/state-error.ts';
import { appModeProvider } from '#features/app-mode/providers.ts';
import {
  clientFeatureSettingsProvider,
  consultationEnabledProvider,
} from '#features/client-features/providers.ts';
import { nextFrame } from '#runtime/frames.ts';
import type { Navigator } from '#runtime/navigation/index.ts';
import { asyncProvider, type Providers, provider } from '#runtime/providers/index.ts';
import type { AppMode } from '#shared/application/app-mode.ts';
import {
  type NotificationTargets,
  notificationTargetsProvider,
  type OpenPage,
} from '#shared/application/feature-slots.ts';
import { CorvaneToast } from '#shared/ui/toast/corvane-toast.ts';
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
      if (isWanted()) CorvaneToast.error(`该${subjectOf(opening)}暂时无法打开`);
    }
  },
};

function subjectOf({ type }: PushNotificationOpen) {
  if (type === 'SUPPORT_MESSAGE') return '客服会话';
  return type === 'ORDER_CHANGED' ? '订单' : '会话';
}

const chatTypes: readonly (string | undefined)[] = ['MESSAGE_RECEIVED', 'CONVERSATION_MESSAGE'];

/** Finds the page that a tapped notification is about, and brings the person into the role that it is meant for. */
export class PushDestinationResolver {
  readonly #providers: Providers;

  constructor(providers: Providers) {
    this.#providers = providers;
  }

  /** Returns `undefined` when the notification has no page or isn't wanted; throws when its page can't be opened. */
  async resolve(opening: PushNotificationOpen, isWanted: IsWanted): Promise<OpenPage | undefined> {
    const { type, orderId, conversationId, supportConversationId, targetMode } = opening;
    if (type === 'SUPPORT_MESSAGE' && supportConversationId) {
      return this.#resolveSupport(supportConversationId, isWanted);
    }
    if (type === 'ORDER_CHANGED' && orderId) return this.#resolveOrder(orderId, targetMode, isWanted);
    if (chatTypes.includes(type) && conversationId) {
      return this.#resolveConversation(conversationId, targetMode, isWanted);
    }
    return undefined;
  }

  async #resolveSupport(supportConversationId: string, isWanted: IsWanted) {
    const open = await this.#target('support')(supportConversationId);
    return (await this.#switchTo('customer', isWanted)) ? open : undefined;
  }

  /** The order is loaded first: if that fails, the person stays in their role. */
  async #resolveOrder(orderId: string, targetMode: AppMode | undefined, isWanted: IsWanted) {
    const mode = targetMode ?? (await this.#providers.outcome(appModeProvider));
    if (!isWanted()) return undefined;
    const open = await this.#target(mode === 'worker' ? 'workerOrder' : 'customerOrder')(orderId);
    return (await this.#switchTo(mode, isWanted)) ? open : undefined;
  }

  async #resolveConversation(conversationId: string, targetMode: AppMode | undefined, isWanted: IsWanted) {
    if (!(await this.#providers.outcome(consultationAnswerProvider))) return undefined;
    const mode = targetMode ?? (await this.#providers.outcome(appModeProvider));
    if (!(await this.#switchTo(mode, isWanted))) return undefined;
    const open = await this.#target('conversation')(conversationId);
    return (await this.#providers.outcome(consultationAnswerProvider)) ? open : undefined;
  }

  #target<Name extends keyof NotificationTargets>(name: Name) {
    const targets = this.#providers.read(notificationTargetsProvider);
    const load = targets.find((target) => target[name])?.[name];
    if (!load) throw new StateError(`Nothing opens a notification's ${name}`);
    return load;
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

/** Whether chats are switched on. An app that a push has started knows only after a while. */
const consultationAnswerProvider = asyncProvider('consultationAnswer', async (ref) => {
  await ref.need(clientFeatureSettingsProvider);
  await ref.need(clientDeviceGroupProvider);
  return ref.watch(consultationEnabledProvider);
});
