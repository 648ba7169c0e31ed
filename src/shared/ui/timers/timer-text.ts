import { formatCorvaneTimerDuration } from './format-corvane-timer-duration.ts';

export interface TimerTexts {
  /** Shown before the time: "支付剩余". */
  prefix?: string | undefined;
  /** What is read aloud in place of the prefix. */
  semanticLabel?: string | undefined;
  /** Shown in place of the time once a countdown has run out. */
  expiredText?: string | undefined;
  keepPrefixWhenExpired?: boolean | undefined;
}

/**
 * The moment from which a countdown counts. Answers tell the backend's time in whole seconds, so our clock is up to one
 * behind, and half an hour would begin with 30:01.
 */
export function countdownTime(now: Date, deadline: Date): Date {
  const [present, end] = [now.getTime(), deadline.getTime()];
  return present >= end ? deadline : new Date(Math.min(present + 999, end - 1));
}

/** The time left until `deadline`, rounded up: "00:00" never shows while there is time. */
export function countdownTexts(deadline: Date, now: Date, texts: TimerTexts) {
  const left = deadline.getTime() - now.getTime();
  const isOver = left <= 0;
  const value = isOver
    ? (texts.expiredText ?? '00:00')
    : formatCorvaneTimerDuration(Math.ceil(left / 1000) * 1000);
  return withPrefix(value, texts, !isOver || texts.keepPrefixWhenExpired === true);
}

/** The time since `startedAt`. */
export function elapsedTexts(startedAt: Date, now: Date, texts: TimerTexts) {
  return withPrefix(formatCorvaneTimerDuration(now.getTime() - startedAt.getTime()), texts);
}

function withPrefix(value: string, { prefix, semanticLabel = prefix }: TimerTexts, showsPrefix = true) {
  return {
    shown: showsPrefix && prefix ? `${prefix} ${value}` : value,
    spoken: semanticLabel ? `${semanticLabel} ${value}` : value,
  };
}
