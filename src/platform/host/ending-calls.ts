import { afterWorkingFor } from '#runtime/async/after-working-for.ts';
import { Broadcast } from '#runtime/broadcast.ts';
import { type AnswerLimit, answerLimits, usualAnswerMs, withPersonMs } from './contract.ts';
import { type Host, HostError } from './host.ts';

/**
 * The same host, but each of its calls ends: one that it doesn't answer in time fails with the code `TIMEOUT`. So
 * nobody who calls it needs a limit, unless they want to go on sooner.
 *
 * In a browser, whoever waits for a person waits for as long as that takes: its questions lie beside the page, which
 * can't tell whether they are still open.
 */
export function withEndingCalls(host: Host, { isBrowser }: { isBrowser: boolean }): Host {
  const looks = new Broadcast();
  let isSeen = true;
  host.events('cn.kestrafe.customer/platform/surroundings', ({ lifecycle }) => {
    if (isSeen === (lifecycle === 'resumed')) return;
    isSeen = !isSeen;
    looks.emit();
  });

  /** Each return of the person begins the time anew. */
  const whenLookedAtFor = (milliseconds: number, action: () => void) => {
    let stop = () => {};
    const follow = () => {
      stop();
      if (isSeen) stop = afterWorkingFor(milliseconds, action);
    };
    const stopFollowing = looks.listen(follow);
    follow();
    return () => {
      stopFollowing();
      stop();
    };
  };

  return {
    events: host.events,
    handle: host.handle,
    invoke: (channel, method, ...args) =>
      new Promise((resolve, reject) => {
        const limit = limitOf(channel, method, args[0]);
        const giveUp = () => reject(new HostError('TIMEOUT', `No answer to ${method}`));
        let stop = () => {};
        if (limit !== 'person') stop = afterWorkingFor(limit, giveUp);
        else if (!isBrowser) stop = whenLookedAtFor(withPersonMs, giveUp);
        host
          .invoke(channel, method, ...args)
          .then(resolve, reject)
          .finally(stop);
      }),
  };
}

function limitOf(channel: string, method: string, request: unknown): AnswerLimit {
  const { timeoutMillis } = Object(request);
  // The answer to a call with a limit of its own takes a moment, too.
  if (typeof timeoutMillis === 'number') return timeoutMillis + 1000;
  const limits: Readonly<Record<string, Readonly<Record<string, AnswerLimit>>>> = answerLimits;
  return limits[channel]?.[method] ?? usualAnswerMs;
}
