import type { Navigator } from '#runtime/navigation/index.ts';
import { provider } from '#runtime/providers/index.ts';
import { CorvaneToast } from '#shared/ui/toast/corvane-toast.ts';
import type { PushNotificationOpen } from '../domain/push-notification-open.ts';
import {
  type PushDestinationResolver,
  pushDestinationResolverProvider,
} from './push-destination-resolver.ts';

/** Leads to what a tapped notification is about, in the role that it is meant for. */
export class PushNotificationNavigator {
  private readonly resolver: PushDestinationResolver;

  constructor(resolver: PushDestinationResolver) {
    this.resolver = resolver;
  }

  /** Ends when the page stands. Tells a failure itself; `isWanted` is asked after every wait. */
  async open(navigator: Navigator, opening: PushNotificationOpen, isWanted: () => boolean): Promise<void> {
    try {
      const openPage = await this.resolver.resolve(opening, isWanted);
      if (isWanted()) openPage?.(navigator);
    } catch (error) {
      console.info('A notification could not be opened:', error instanceof Error ? error.name : typeof error);
      if (isWanted()) CorvaneToast.error(`该${subjectOf(opening)}暂时无法打开`);
    }
  }
}

function subjectOf({ type }: PushNotificationOpen) {
  if (type === 'SUPPORT_MESSAGE') return '客服会话';
  return type === 'ORDER_CHANGED' ? '订单' : '会话';
}

export const pushNotificationNavigatorProvider = provider(
  'pushNotificationNavigator',
  (ref) => new PushNotificationNavigator(ref.read(pushDestinationResolverProvider)),
  { keep: true },
);
