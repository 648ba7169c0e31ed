import type { OpenPage } from '#runtime/navigation/index.ts';
import { type Providers, port } from '#runtime/providers/index.ts';
import type { AppMode } from '#shared/application/app-mode.ts';
import type { PushNotificationOpen } from './push-notification-open.ts';

/** Where one kind of notification leads. */
export interface NotificationTarget {
  /** What it is about, as people read it when that can't be opened. */
  readonly subject: string;
  /**
   * Loads it, and fails when it can't be opened. The page opens a moment later, in the role that it is meant for, or never,
   * if the person has signed out meanwhile. `undefined` ignores the notification.
   */
  load(ref: Providers, opening: PushNotificationOpen, role: TargetRole): Promise<OpenPage | undefined>;
}

/** The role in which a page opens. */
export interface TargetRole {
  /** Where the notification names none, the one in which the person is when this is first asked: they may change it. */
  mode(): Promise<AppMode>;
  /**
   * Brings the person into it now; false if the page isn't wanted any more. Otherwise they change after the load, and stay
   * where they are if that fails.
   */
  enter(): Promise<boolean>;
}

/** The targets by the `type` of their notifications. */
export const notificationTargetsProvider =
  port<Readonly<Record<string, NotificationTarget>>>('notificationTargets');
