import { LiveTimer, TimerText } from './live-timer.tsx';
import { elapsedTexts, type TimerTexts } from './timer-text.ts';

interface CorvaneElapsedTimerProps extends Pick<TimerTexts, 'prefix' | 'semanticLabel'> {
  startedAt: Date | undefined;
  /** Shown alone while nothing has started. */
  placeholder?: string;
  className?: string;
}

/** The time since something began on the backend: `12:04`. */
export function CorvaneElapsedTimer({
  startedAt,
  placeholder = '--:--',
  className,
  ...texts
}: CorvaneElapsedTimerProps) {
  if (!startedAt) return <TimerText text={placeholder} className={className} />;
  return <LiveTimer textsAt={(now) => elapsedTexts(startedAt, now, texts)} className={className} />;
}
