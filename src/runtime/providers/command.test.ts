/*
 * Runs commands against a make-believe backend and checks what callers learn when answers get
 * lost, versions collide, an account goes or storage fails. A test queues answers, cuts the
 * backend off or changes what it holds, then runs a command through a Container and compares the
 * outcome with the requests and renewals noted meanwhile. `backend`, `renewed`, `file` and `app`
 * are shared and set up afresh before each test. Within a test the order of steps matters, since
 * the journal carries doubt from one run to the next.
 */
import { beforeEach, describe, expect, test, vi } from 'vitest';
import { pendingAnswer } from '../async/testing/pending-answer.ts';
import {
  Container,
  command,
  DroppedRun,
  type Effect,
  journalStoreProvider,
  lane,
  OvertakenRun,
  override,
  overrideWith,
  UnclearOutcome,
  wordsElsewhere,
} from './index.ts';

/**
 * `effectOf` reads `effect` to decide whether a failed run may have been done all the same; an
 * error without one counts as `none`.
 */
const failure = (message: string, effect?: Effect) => Object.assign(new Error(message), { effect });
const noAnswer = () => failure('no answer', 'unknown');

/** Takes each coupon once, and answers as the next entry of `answers` says. */
const backend = {
  taken: [] as string[],
  requests: [] as string[],
  answers: [] as ('lost' | 'on its way' | 'refused')[],
  isReachable: true,
  take(id: string, requestId: string) {
    const answer = this.answers.shift();
    // Noted before anything can throw, so refused and lost tries count as well.
    this.requests.push(requestId);
    if (answer === 'refused') throw failure('not for you', 'refused');
    if (this.taken.includes(id)) throw failure('already taken', 'earlier');
    // `lost` takes the coupon and then throws, so a look finds it. `on its way` throws without
    // taking it, so a look finds nothing until the test adds it to `taken`. With no answer queued,
    // the request succeeds.
    if (answer !== 'on its way') this.taken.push(id);
    if (answer) throw noAnswer();
    return `coupon ${id}`;
  },
  // Uses up no answer and adds nothing to `requests`, which therefore tells a send from a look.
  // Undefined means it isn't there; a throw means nobody can know now.
  look(id: string) {
    if (!this.isReachable) throw noAnswer();
    return this.taken.includes(id) ? `coupon ${id}` : undefined;
  },
};

const renewed = vi.fn();
/**
 * The id is the key: commands on 'a' exclude each other, while 'b' goes its own way.
 */
const coupons = lane<number, string>('coupons', (id) => id);
const take = command('take', {
  lane: coupons,
  send: async (_, id: string, requestId) => backend.take(id, requestId),
  find: async (_, id) => backend.look(id),
  tellsElsewhere: (id) => `coupon ${id} may not be taken`,
  renew: (_, id, result) => renewed(id, result),
  pending: (count) => count + 1,
  lasting: 'forADay',
});

/**
 * Outlives the containers, so a second `start` within a test is a restart of the app over the same
 * storage.
 */
let file: string | undefined;
const start = () =>
  new Container([
    overrideWith(journalStoreProvider, () => ({
      read: async () => file,
      write: async (text: string | undefined) => {
        file = text;
      },
    })),
  ]);
let app: Container;

beforeEach(() => {
  // Changed in place, because `take` holds on to this very object.
  Object.assign(backend, { taken: [], requests: [], answers: [], isReachable: true });
  renewed.mockReset();
  file = undefined;
  app = start();
});

test('what was done although its answer got lost ends as done, and is sent once', async () => {
  backend.answers = ['lost'];
  expect(await take(app, 'a')).toBe('coupon a');
  expect(backend.requests).toHaveLength(1);
  expect(renewed.mock.calls).toEqual([['a', 'coupon a']]);
});

test('while nobody can know, people read that; the next try looks first', async () => {
  backend.answers = ['lost'];
  backend.isReachable = false;
  await expect(take(app, 'a')).rejects.toThrow(UnclearOutcome);
  // The journal has the first try, so this run looks before it sends. The look fails and nothing
  // goes out, which keeps the count at one request.
  await expect(take(app, 'a')).rejects.toThrow(UnclearOutcome);
  backend.isReachable = true;
  expect(await take(app, 'a')).toBe('coupon a');
  expect(backend.requests).toHaveLength(1);
});

test('what isn’t there may still arrive: a new try carries the same id, and a collision with the first is a success', async () => {
  backend.answers = ['on its way'];
  await expect(take(app, 'a')).rejects.toThrow(UnclearOutcome);
  // Hides the coupon from the next look only. So the second run sends again, collides as
  // `earlier`, and then finds by its second look what the first try took.
  const look = vi.spyOn(backend, 'look').mockReturnValueOnce(undefined);
  backend.taken.push('a');
  expect(await take(app, 'a')).toBe('coupon a');
  look.mockRestore();
  expect(backend.requests[1]).toBe(backend.requests[0]);
});

test('a refusal is told as it is, and forgotten: the next try is a new one', async () => {
  backend.answers = ['refused'];
  const refusal = await take(app, 'a').catch((error) => error);
  expect([refusal.message, wordsElsewhere(refusal)]).toEqual(['not for you', 'coupon a may not be taken']);
  // What is shown was not as it seemed.
  expect(renewed).toHaveBeenCalledExactlyOnceWith('a', undefined);
  await take(app, 'a');
  // A refusal removes the try from the journal. Had it stayed there, its id would be used again.
  expect(backend.requests[1]).not.toBe(backend.requests[0]);
});

describe('somebody corrects what they sent while nobody knows whether it has arrived', () => {
  /** There is one rating, and nobody can tell which one by looking. */
  let rating: number | undefined;
  const answers: ('lost' | 'never arrived')[] = [];
  const rate = command('rate', {
    async send(_, stars: number) {
      const answer = answers.shift();
      if (answer === 'never arrived') throw noAnswer();
      if (rating !== undefined) throw failure('already rated', 'earlier');
      rating = stars;
      if (answer) throw noAnswer();
    },
    // Says only that there is a rating, not which one, so the order of versions in the journal has
    // to settle whose it is.
    async find() {
      if (!backend.isReachable) throw noAnswer();
      return rating !== undefined;
    },
    tellsElsewhere: false,
    renew: renewed,
    overtaken: 'The earlier rating counts',
  });
  const rateDuringOutage = async (stars: number, answer: 'lost' | 'never arrived') => {
    rating = undefined;
    answers.push(answer);
    backend.isReachable = false;
    await expect(rate(app, stars)).rejects.toThrow(UnclearOutcome);
    backend.isReachable = true;
    // The failed run has renewed already, as its effect isn't `none`. Cleared, so that a test
    // counts only what follows.
    renewed.mockReset();
  };

  test('the first one counts if it has, and they are told so as often as they try', async () => {
    await rateDuringOutage(5, 'lost');
    // The look for 1 says yes, but 5 is in the journal and is asked for, too. That is also a yes,
    // so 5 counts: `renew` gets 5, and the caller of 1 is told.
    await expect(rate(app, 1)).rejects.toThrow('The earlier rating counts');
    expect(renewed.mock.calls).toEqual([[expect.anything(), 5, true]]);
    await expect(rate(app, 1)).rejects.toThrow(OvertakenRun);
    await rate(app, 5);
    expect(rating).toBe(5);
  });

  test('a second page of the same form hears that the first one counts, for as long as it does', async () => {
    rating = undefined;
    await rate(app, 5);
    for (const _ of [1, 2]) await expect(rate(app, 1)).rejects.toThrow('The earlier rating counts');
    expect(rating).toBe(5);
    // The rating goes away at the backend, while the journal still has 5 as arrived. The look
    // finds none, so 1 is sent and accepted.
    rating = undefined;
    await rate(app, 1);
    expect(rating).toBe(1);
  });

  test('it doesn’t stand in the way of the second if it hasn’t', async () => {
    await rateDuringOutage(5, 'never arrived');
    // Here 1 is stored and its answer lost. The look after that leaves 5 out: it was found missing
    // just before the send, and asking for it now would get a yes that belongs to 1.
    answers.push('lost');
    await rate(app, 1);
    expect(rating).toBe(1);
  });

  test('it may arrive just before the second', async () => {
    await rateDuringOutage(5, 'never arrived');
    answers.push('never arrived');
    await expect(rate(app, 1)).rejects.toThrow(UnclearOutcome);
    rating = 1;
    // The journal has 5 and then 1, both in doubt. The look says yes, and nothing was sent after
    // 1, so 1 counts.
    await rate(app, 1);
  });
});

test('a thing of its own is no version of another, however alike they are', async () => {
  const done: string[] = [];
  const step = command('step', {
    async send(_, { name }: { readonly visit: string; readonly name: string }) {
      done.push(name);
      if (name === 'depart') throw noAnswer();
    },
    by: ({ visit }: { readonly visit: string }) => visit,
    separate: true,
    async find(_, { name }) {
      if (!backend.isReachable) throw noAnswer();
      return done.includes(name);
    },
    tellsElsewhere: false,
  });
  backend.isReachable = false;
  await expect(step(app, { visit: 'a', name: 'depart' })).rejects.toThrow(UnclearOutcome);
  await expect(step(app, { visit: 'b', name: 'depart' })).rejects.toThrow(UnclearOutcome);
  // Goes out although the backend can't be asked: with `separate`, the departure in doubt has
  // another wish and calls for no look first.
  await step(app, { visit: 'a', name: 'complete' });
  backend.isReachable = true;
  // Both departures are found by looking, so neither is sent again and `done` stays at three.
  await step(app, { visit: 'a', name: 'depart' });
  await step(app, { visit: 'b', name: 'depart' });
  expect(done).toEqual(['depart', 'depart', 'complete']);
});

test('a browser sends a request again by itself when its connection breaks: what it then collides with is its own', async () => {
  backend.taken.push('a');
  // The journal knows of no earlier try, and yet `earlier` leads to a look, which finds the
  // coupon. A plain `refused` would have been thrown at once.
  expect(await take(app, 'a')).toBe('coupon a');
});

test('what may be sent twice is sent again, and a refusal of that is the answer', async () => {
  const send = vi.fn<() => Promise<string>>();
  const follow = command('follow', {
    send: (_, _id: string) => send(),
    find: 'again',
    tellsElsewhere: false,
  });
  // Both answers belong to one run: an unknown outcome is followed by one more send before the
  // caller hears anything.
  send.mockRejectedValueOnce(noAnswer()).mockResolvedValueOnce('followed');
  expect(await follow(app, 'a')).toBe('followed');
  send.mockRejectedValueOnce(noAnswer()).mockRejectedValueOnce(failure('blocked', 'refused'));
  await expect(follow(app, 'a')).rejects.toThrow('blocked');
  // The network is lost while it is sent, so the second try never leaves.
  send.mockRejectedValueOnce(noAnswer()).mockRejectedValueOnce(failure('offline', 'none'));
  // By itself `none` would mean that nothing was sent, but the first send may have arrived, so the
  // outcome stays unclear.
  await expect(follow(app, 'a')).rejects.toThrow(UnclearOutcome);
  send.mockRejectedValue(noAnswer());
  await expect(follow(app, 'a')).rejects.toThrow(UnclearOutcome);
});

test('one change of a thing at a time, which shows at once; others don’t wait for it', async () => {
  const answer = pendingAnswer<void>();
  const other = command('other', {
    lane: coupons,
    send: (_, _id: string) => answer.promise,
    find: 'again',
    tellsElsewhere: false,
  });
  const running = other(app, 'a');
  // Fails before anything is sent: `other` holds the lane of 'a', and a LaneTaken is a DroppedRun.
  await expect(take(app, 'a')).rejects.toThrow(DroppedRun);
  expect(app.read(coupons('a'))?.command).toBe(other);
  const second = take(app, 'b');
  // Read before the run is awaited, since the lane is left when it ends. `pending` adds one, so 2
  // shows as 3.
  expect(app.read(take.lane('b'))?.over(2)).toBe(3);
  await second;
  answer.resolve();
  await running;
  expect(app.read(coupons('a'))).toBeUndefined();
});

test('nobody waits for long because what shows it hangs; only what is shown as pending stays so until then', async () => {
  vi.useFakeTimers();
  const list = pendingAnswer<void>();
  renewed.mockReturnValueOnce(list.promise).mockReturnValueOnce(list.promise);
  const step = command('step', {
    send: async () => {},
    find: 'again',
    tellsElsewhere: false,
    renew: renewed,
  });
  const stepping = step(app, undefined);
  await vi.advanceTimersByTimeAsync(3_000);
  await stepping;
  // Without `pending` the lane is left after the 3 s, although the renewal still hangs.
  expect(app.read(step.lane())).toBeUndefined();

  const taking = take(app, 'a');
  await vi.advanceTimersByTimeAsync(3_000);
  expect(await taking).toBe('coupon a');
  // The caller has the result, but `take` has `pending`: leaving now would bring back the old
  // count until the list has loaded.
  expect(app.read(coupons('a'))).toBeDefined();
  list.resolve();
  await vi.waitFor(() => expect(app.read(coupons('a'))).toBeUndefined());
  vi.useRealTimers();
});

test('what runs when its account has gone is dropped, and doesn’t block the next account', async () => {
  const answer = pendingAnswer<string>();
  const slow = command('slow', {
    send: () => answer.promise,
    find: 'again',
    tellsElsewhere: false,
    renew: renewed,
  });
  const running = slow(app, undefined);
  // Ends the journal that `running` began with, so its ref is no longer alive when the answer
  // comes.
  for (const provider of app.unkept()) app.reset(provider);
  expect(app.read(slow.lane())).toBeUndefined();
  const next = slow(app, undefined);
  answer.resolve('done');
  await expect(running).rejects.toThrow(DroppedRun);
  expect(await next).toBe('done');
  // Both runs get the same answer, but the first skips `renew`, its ref being dead. The one call
  // is from the second.
  expect(renewed).toHaveBeenCalledOnce();
});

test('a later start knows of what the app was killed with', async () => {
  // Never settles, like a request cut off when the app dies. It also bypasses `requests`, so a
  // count of zero shows that the second start only looked.
  vi.spyOn(backend, 'take').mockReturnValueOnce(new Promise(() => {}) as never);
  void take(app, 'a');
  await vi.waitFor(() => expect(file).toContain('"input":"a"'));
  backend.taken.push('a');
  expect(await take(start(), 'a')).toBe('coupon a');
  expect(backend.requests).toHaveLength(0);
  await vi.waitFor(() => expect(file).toBeUndefined());
});

test('a storage that doesn’t answer holds nothing up for long, but no money leaves before that is noted', async () => {
  vi.useFakeTimers();
  const stored = pendingAnswer<void>();
  const store = { read: async () => undefined, write: () => stored.promise };
  const app = new Container([override(journalStoreProvider, store)]);
  const send = vi.fn(async (_: unknown, cents: number) => `${cents} paid`);
  const pay = command('pay', {
    send,
    find: 'again',
    tellsElsewhere: false,
    lasting: 'untilKnown',
  });
  const taking = take(app, 'a');
  const paying = pay(app, 5);
  // `take` lasts `forADay` and has gone ahead by now. `pay` lasts `untilKnown` and still waits for
  // its note to be stored, however long that takes.
  await vi.advanceTimersByTimeAsync(60_000);
  vi.useRealTimers();
  expect(await taking).toBe('coupon a');
  expect(send).not.toHaveBeenCalled();
  stored.resolve();
  expect(await paying).toBe('5 paid');
});

test('what can’t be read at the moment is not overwritten', async () => {
  const left = { requestId: 'first', sentAt: Date.now(), lasting: 'untilKnown' };
  file = JSON.stringify([{ ...left, command: 'withdraw money', wish: '5', input: 5 }]);
  const read = vi.fn(async () => file).mockRejectedValueOnce(new Error('no answer'));
  const write = async (text: string | undefined) => {
    file = text;
  };
  const warn = vi.spyOn(console, 'warn').mockReturnValue();
  const app = new Container([override(journalStoreProvider, { read, write })]);
  read.mockRejectedValueOnce(new Error('no answer'));
  expect(await take(app, 'a')).toBe('coupon a');
  expect(await take(app, 'b')).toBe('coupon b');
  // Neither coupon may leave its own journal in place of the unread one: the withdrawal is the
  // only entry, and it is still there.
  await vi.waitFor(() => expect(JSON.parse(file ?? '')).toMatchObject([left]));
  warn.mockRestore();
});

// Broken off, no list, a list without an entry, and an entry for this very command that lacks its
// id.
test.each(['{"half', '{}', '[null]', '[{"command":"pay","wish":"5"}]'])(
  'a journal that says %s keeps nobody from their money',
  async (text) => {
    file = text;
    const warn = vi.spyOn(console, 'warn').mockReturnValue();
    const pay = command('pay', {
      send: async (_: unknown, cents: number, requestId: string) => `${cents} by ${requestId.length}`,
      find: 'again',
      tellsElsewhere: false,
      lasting: 'untilKnown',
    });
    // 36 is the length of an id from `crypto.randomUUID`, so the payment went out with a whole id.
    expect(await pay(start(), 5)).toBe('5 by 36');
    warn.mockRestore();
  },
);
