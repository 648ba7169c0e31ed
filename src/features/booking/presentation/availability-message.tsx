/*
 * Turns the state of the workers look-up into at most one line below the booking: being checked,
 * failed, or not available at the chosen time. The checks run in that order, so the draft is
 * compared with the workers only once they have loaded without an error.
 */
import { CorvaneIcon } from '#shared/ui/icons/corvane-icon.tsx';
import type { IconName } from '#shared/ui/icons/icon-shapes.ts';
import { CorvaneText } from '#shared/ui/text/corvane-text.tsx';
import { type BookingState, lookUpFailureText } from '../application/booking-controller.ts';
import { isBeingLoaded, workerAvailable } from '../domain/customer-booking-draft.ts';
import styles from './availability-message.module.css';

/** Whether the technician can come at the chosen time: a word below the booking, unless they can. */
export function AvailabilityMessage({ booking: { workers, draft } }: { booking: BookingState }) {
  if (!workers) return null;
  if (isBeingLoaded(workers)) return <InlineMessage icon="sync" message="正在确认服务技师档期…" />;
  if (workers.hasError) return <InlineMessage icon="error" message={lookUpFailureText(workers.error)} />;
  if (workerAvailable(draft, workers)) return null;
  return <InlineMessage icon="calendarUnavailable" message="该服务技师当前时段不可预约" />;
}

/**
 * The status role lets a screen reader announce the text as it changes, without taking the focus.
 */
const InlineMessage = ({ icon, message }: { icon: IconName; message: string }) => (
  <div className={styles.message} role="status">
    <CorvaneIcon icon={icon} size={20} />
    <CorvaneText className={styles.text}>{message}</CorvaneText>
  </div>
);
