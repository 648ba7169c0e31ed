/** What the application's root drives of pushes. */
export { pushNotificationEventsProvider } from './domain/push-notification-events.ts';
export { pushNotificationNavigatorProvider } from './domain/push-notification-navigator.ts';
export type { PushNotificationOpen } from './domain/push-notification-open.ts';
export {
  type PushRegistrationLifecycle,
  pushRegistrationLifecycleProvider,
} from './domain/push-registration-lifecycle.ts';
