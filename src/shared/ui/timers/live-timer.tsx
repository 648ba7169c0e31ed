import { clsx } from 'clsx';
import { useEffect, useEffectEvent, useState } from 'react';
import { ServerClock } from '#api/client/server-clock.ts';
import { lifecycle } from '#runtime/lifecycle.ts';
import { CorvaneText } from '../text/corvane-text.tsx';
import { everySecond } from './every-second.ts';
import styles from './live-timer.module.css';

interface LiveTimerProps {
  textsAt: (now: Date) => { shown: string; spoken: string };
  /** From then on the text stays as it is. */
  end?: Date;
  className?: string | undefined;
}

/** A text that follows the backend's clock. Nothing but this text is drawn again. */
export function LiveTimer({ textsAt, end, className }: LiveTimerProps) {
  const [now, setNow] = useState(() => ServerClock.instance.now());
  const isRunning = !end || end > now;
  const read = useEffectEvent(() => setNow(ServerClock.instance.now()));

  useEffect(() => (isRunning ? everySecond(read) : undefined), [isRunning]);
  useEffect(() => {
    const stopSynchronising = ServerClock.instance.subscribe(read);
    const stopResuming = lifecycle.listen((state) => state === 'resumed' && read());
    return () => {
      stopSynchronising();
      stopResuming();
    };
  }, []);

  const { shown, spoken } = textsAt(now);
  return <TimerText text={shown} spoken={spoken} className={className} />;
}

interface TimerTextProps {
  text: string;
  /** What is read aloud instead. */
  spoken?: string;
  className?: string | undefined;
}

/** A line in the figures of the timers, also for what stands in the place of one. */
export function TimerText({ text, spoken, className }: TimerTextProps) {
  return (
    <CorvaneText tabular semanticsLabel={spoken} className={clsx(styles.timer, className)}>
      {text}
    </CorvaneText>
  );
}
