import type { Ref } from 'react';
import { smoothly } from '#runtime/gestures/less-motion.ts';
import { CorvaneButton } from '#shared/ui/buttons/corvane-button.tsx';
import { CorvaneIcon } from '#shared/ui/icons/corvane-icon.tsx';
import type { IconName } from '#shared/ui/icons/icon-shapes.ts';
import { CorvaneText } from '#shared/ui/text/corvane-text.tsx';
import { type BookingState, lookUpFailureText } from '../application/booking-controller.ts';
import { isBeingLoaded, workerAvailable } from '../domain/customer-booking-draft.ts';
import styles from './availability-message.module.css';

interface AvailabilityMessageProps {
  booking: BookingState;
  /** The customer has just tried to pay for it: the word must not stay beneath the bottom bar. */
  isTried: boolean;
  onRetry: () => void;
}

/** Whether the technician can come there, and at the chosen time: a word below the booking, unless all is well. */
export function AvailabilityMessage({ booking, isTried, onRetry }: AvailabilityMessageProps) {
  const { workers, draft, isOutOfReach } = booking;
  const ref = isTried ? scrollIntoView : undefined;
  if (isOutOfReach) return <InlineMessage ref={ref} icon="location" message="该服务技师暂不服务此地址" />;
  if (!workers) return null;
  if (isBeingLoaded(workers)) return <InlineMessage icon="sync" message="正在确认服务技师档期…" />;
  if (workers.hasError) {
    return (
      <InlineMessage ref={ref} icon="error" message={lookUpFailureText(workers.error)} onRetry={onRetry} />
    );
  }
  if (workerAvailable(draft, workers)) return null;
  return <InlineMessage ref={ref} icon="calendarUnavailable" message="该服务技师当前时段不可预约" />;
}

const scrollIntoView = (message: HTMLElement | null) =>
  message?.scrollIntoView({ block: 'nearest', behavior: smoothly() });

const InlineMessage = ({
  ref,
  icon,
  message,
  onRetry,
}: {
  ref?: Ref<HTMLDivElement> | undefined;
  icon: IconName;
  message: string;
  onRetry?: () => void;
}) => (
  <div ref={ref} className={styles.message} role="status">
    <CorvaneIcon icon={icon} size={20} />
    <CorvaneText className={styles.text}>{message}</CorvaneText>
    {onRetry && <CorvaneButton type="text" size="small" label="重试" onPressed={onRetry} />}
  </div>
);
