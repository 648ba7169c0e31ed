import { LiveTimer, TimerText } from './live-timer.tsx';
import { countdownTexts, type TimerTexts } from './timer-text.ts';

interface CorvaneCountdownTimerProps extends TimerTexts {
  deadline: Date | undefined;
  /** Shown alone while there is no deadline. */
  placeholder?: string;
  className?: string;
}

/** The time left until a deadline of the backend: `支付剩余 14:59`. */
export function CorvaneCountdownTimer({
  deadline,
  placeholder = '--:--',
  className,
  ...texts
}: CorvaneCountdownTimerProps) {
  if (!deadline) return <TimerText text={placeholder} className={className} />;
  return (
    <LiveTimer end={deadline} textsAt={(now) => countdownTexts(deadline, now, texts)} className={className} />
  );
}
