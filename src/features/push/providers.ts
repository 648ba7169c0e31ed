/** For the application's root. */
export {
  type PushNotificationNavigator,
  pushNotificationNavigatorProvider,
} from './application/push-notification-navigator.ts';
/** For chats and the technician's orders, so that app and host never alert twice. */
export { visibleConversationObserverProvider } from './application/visible-conversation-observer.ts';
export {
  chatMessageAlertCoordinatorProvider,
  visibleConversationTrackerProvider,
} from './data/chat-message-alerts.ts';
export { type WorkerOrderAlert, workerOrderAlertProvider } from './data/worker-order-alert.ts';
export type { PushNotificationOpen } from './domain/push-notification-open.ts';
export {
  pushNotificationEventsProvider,
  pushRegistrationLifecycleProvider,
} from './domain/push-registration-lifecycle.ts';
