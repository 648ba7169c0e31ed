import { clsx } from 'clsx';
import { useValue } from '#runtime/providers/index.ts';
import { serverTimeProvider } from '#shared/application/server-time.ts';
import { CorvaneText } from '../text/corvane-text.tsx';
import styles from './live-timer.module.css';
import { countdownTime } from './timer-text.ts';

interface LiveTimerProps {
  textsAt: (now: Date) => { shown: string; spoken: string };
  /** From then on the text stays as it is. */
  end?: Date;
  className?: string | undefined;
}

/** A text that follows the backend's clock. Nothing but this text is drawn again. */
export function LiveTimer({ textsAt, end, className }: LiveTimerProps) {
  const nowMs = useValue(serverTimeProvider, (now) => (end ? countdownTime(now, end) : now).getTime());
  const { shown, spoken } = textsAt(new Date(nowMs));
  return <TimerText text={shown} spoken={spoken} className={className} />;
}

interface TimerTextProps {
  text: string;
  /** What is read aloud instead. */
  spoken?: string;
  className?: string | undefined;
}

/** A line in the figures of the timers, also for what is shown in place of one. */
export function TimerText({ text, spoken, className }: TimerTextProps) {
  return (
    <CorvaneText tabular semanticsLabel={spoken} className={clsx(styles.timer, className)}>
      {text}
    </CorvaneText>
  );
}
