/*
 * Checks that a message sent twice is stored once, that the other side answers by itself, and that
 * a claimed coupon changes its card. Each test opens a world of its own, which already holds the
 * written stories, and closes it afterwards. Waiting is replaced by passTime, which moves the
 * clock and then lets the timetable catch up.
 */
import { afterEach, beforeEach, expect, test } from 'vitest';
import { ConversationsApi } from '#api/conversations-api.ts';
import { accountIdOf, people } from '../people.ts';
import { openWorld, type World } from '../testing/open-world.ts';
import { conversations } from './conversations.ts';
import { coupons } from './coupons.ts';
import { timetable } from './timetable.ts';

const [lin, , shen] = people;
const [linId, shenId] = [accountIdOf(lin), accountIdOf(shen)];
let world: World;
beforeEach(async () => {
  world = await openWorld();
});
afterEach(() => world.demo.close());

const written = () => world.demo.use(conversations).actions.messagesOf(linId, shenId);
const passTime = (milliseconds: number) => {
  world.demo.control.passTime(milliseconds);
  world.demo.use(timetable).actions.catchUp();
};

test('a message sent again is the same one, and the other side answers unless a test plays it', async () => {
  const chats = world.endpoint(ConversationsApi);
  const token = (await world.signIn(lin)) as never;
  const { id } = await chats.createDirect(token, shenId);
  // The stories have filled this chat already, so what is new is counted from here.
  const before = written().length;
  const first = await chats.send(token, id, 'c_1', '我到楼下了');
  expect(await chats.send(token, id, 'c_1', '我到楼下了')).toEqual(first);
  passTime(10_000);
  // Two new messages and not three: the repeat added none, and the single answer follows.
  expect(written().slice(before)).toMatchObject([{ clientMessageId: 'c_1' }, { sender: { id: shenId } }]);

  world.demo.control.takeOver();
  await chats.send(token, id, 'c_2', '在吗');
  passTime(10_000);
  // The three are c_1, its answer and c_2. After takeOver nobody answers the last one.
  expect(written()).toHaveLength(before + 3);
});

test('a claimed coupon changes its card for both', async () => {
  world.demo.control.takeOver();
  // Relies on the stories ending this chat with an unclaimed coupon.
  const grant = written().at(-1);
  expect(grant).toMatchObject({ type: 'COUPON_GRANT', payload: { status: 'PENDING_CLAIM' } });
  world.demo.use(coupons).actions.claim(String(grant?.payload?.grantId));
  expect(written().at(-1)).toMatchObject({ id: grant?.id, payload: { status: 'CLAIMED' } });
});
