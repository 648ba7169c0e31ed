/** For the app's root. */
export {
  type PushDestinationResolver,
  PushNotificationNavigator,
  pushDestinationResolverProvider,
} from './application/push-notification-navigator.ts';
export type { PushNotificationOpen } from './domain/push-notification-open.ts';
export {
  pushNotificationEventsProvider,
  pushRegistrationLifecycleProvider,
} from './domain/push-registration-lifecycle.ts';
