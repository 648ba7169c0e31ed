import { CorvaneButton } from '#shared/ui/buttons/corvane-button.tsx';
import { CorvaneIcon } from '#shared/ui/icons/corvane-icon.tsx';
import type { IconName } from '#shared/ui/icons/icon-shapes.ts';
import { CorvaneText } from '#shared/ui/text/corvane-text.tsx';
import { type BookingState, lookUpFailureText } from '../application/booking-controller.ts';
import { isBeingLoaded, workerAvailable } from '../domain/customer-booking-draft.ts';
import styles from './availability-message.module.css';

interface AvailabilityMessageProps {
  booking: BookingState;
  onRetry: () => void;
}

/** Whether the technician can come there, and at the chosen time: a word below the booking, unless all is well. */
export function AvailabilityMessage({ booking, onRetry }: AvailabilityMessageProps) {
  const { workers, draft, isOutOfReach } = booking;
  if (isOutOfReach) return <InlineMessage icon="location" message="该服务技师暂不服务此地址" />;
  if (!workers) return null;
  if (isBeingLoaded(workers)) return <InlineMessage icon="sync" message="正在确认服务技师档期…" />;
  if (workers.hasError) {
    return <InlineMessage icon="error" message={lookUpFailureText(workers.error)} onRetry={onRetry} />;
  }
  if (workerAvailable(draft, workers)) return null;
  return <InlineMessage icon="calendarUnavailable" message="该服务技师当前时段不可预约" />;
}

const InlineMessage = ({
  icon,
  message,
  onRetry,
}: {
  icon: IconName;
  message: string;
  onRetry?: () => void;
}) => (
  <div className={styles.message} role="status">
    <CorvaneIcon icon={icon} size={20} />
    <CorvaneText className={styles.text}>{message}</CorvaneText>
    {onRetry && <CorvaneButton type="text" size="small" label="重试" onPressed={onRetry} />}
  </div>
);
