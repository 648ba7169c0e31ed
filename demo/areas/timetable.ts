import type { Area } from '../area.ts';

interface Job {
  readonly at: Date;
  readonly run: () => void;
}

/** What happens by itself: deadlines pass and refunds arrive. Listed first, so that every answer is up to date. */
export const timetable = {
  name: 'timetable',
  open({ api, now, isTakenOver, ending }) {
    const jobs: Job[] = [];
    let pretended: Date | undefined;

    // A copy: whoever asks may go on to count with it.
    const currentTime = () => new Date(pretended ?? now());

    const during = <Result>(time: Date, play: () => Result): Result => {
      pretended = time;
      try {
        return play();
      } finally {
        pretended = undefined;
      }
    };

    const inMilliseconds = (milliseconds: number, run: () => void) => {
      jobs.push({ at: new Date(currentTime().getTime() + milliseconds), run });
      jobs.sort((one, other) => one.at.getTime() - other.at.getTime());
    };

    const runDueJobs = (time: Date) => {
      while (jobs[0] && jobs[0].at <= time) {
        const { at, run } = jobs.shift() as Job;
        during(at, run);
      }
    };

    const ticker = setInterval(() => runDueJobs(now()), 1000).unref();
    ending.addEventListener('abort', () => clearInterval(ticker));
    api.use('*', async (_, next) => {
      runDueJobs(now());
      await next();
    });

    return {
      now: currentTime,
      /** Runs the job so many milliseconds from now. */
      in: inMilliseconds,
      /** The same for what a person or a bank does of their own accord: not once a test has taken them over. */
      byItself: (milliseconds: number, run: () => void) =>
        inMilliseconds(milliseconds, () => {
          if (!isTakenOver()) run();
        }),
      /** Plays what happened at an earlier time, after all that was due until then. */
      remember<Result>(time: Date, play: () => Result): Result {
        runDueJobs(time);
        return during(time, play);
      },
      actions: {
        /** Whoever moves the clock needn't wait a second for what follows from it. */
        catchUp: () => runDueJobs(now()),
      },
    };
  },
} satisfies Area;
