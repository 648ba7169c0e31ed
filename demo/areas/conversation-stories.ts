/*
 * Gives the chats a past. Each message is wrapped in a function and handed to the timetable's
 * `remember` with a moment counted in minutes before the start. The order stories and regular
 * visits are opened first, because order cards are made from orders found in the list while this
 * area opens. Chats from the tables come first, then a long one between `lin` and `shen` is
 * written out line by line. Read marks are entries in the same timeline and decide what is still
 * unread.
 */
import { readFileSync } from 'node:fs';
import type { Area } from '../area.ts';
import { imageSizeOf } from '../image-size.ts';
import { accountIdOf, people } from '../people.ts';
import { sampleVoice } from '../voice.ts';
import { chatStories, customerLines } from '../world/chats.ts';
import { regulars } from '../world/regulars.ts';
import { technicians } from '../world/technicians.ts';
import { conversations, type NewMessage } from './conversations.ts';
import { coupons } from './coupons.ts';
import { orderStories } from './order-stories.ts';
import { orders } from './orders.ts';
import { regularVisits } from './regular-visits.ts';
import { sessions } from './sessions.ts';
import { timetable } from './timetable.ts';
import { workerSchedules } from './worker-schedules.ts';

const minute = 60_000;
const [lin, zhou, shen] = people;
/**
 * Depends on the order of `people`: the first three are taken by position. The cast is needed
 * because `map` turns the tuple into a plain array.
 */
const [linId, zhouId, shenId] = [lin, zhou, shen].map(accountIdOf) as [string, string, string];

/** What was written before the start. 林晓棠 and 沈知夏 have exchanged one message of every kind. */
export const conversationStories: Area = {
  name: 'conversationStories',
  open({ now, use }) {
    const { between, post, markRead, orderCard } = use(conversations);
    const { remember } = use(timetable);
    const { give, claim, describeGrant } = use(coupons);
    const { servicesOf } = use(workerSchedules);
    const { accountWith } = use(sessions);
    // Opened for their effect, as the results aren't used. This has to come before the search
    // through the orders below.
    use(orderStories);
    use(regularVisits);

    const at = (minutesAgo: number, play: () => void) =>
      remember(new Date(now().getTime() - minutesAgo * minute), play);
    // `between` is called inside the function, so a chat that doesn't exist yet begins at the
    // moment of its first message and not when this area opens.
    const write = (from: string, to: string, minutesAgo: number, message: string | NewMessage) =>
      at(minutesAgo, () => {
        const sent = typeof message === 'string' ? { type: 'TEXT', content: message } : message;
        post(between(from, to), from, sent);
      });
    // markRead goes up to the latest event at that moment, so this has to be played after the
    // messages that it should cover.
    const readAll = (one: string, other: string) => {
      markRead(between(one, other), one);
      markRead(between(one, other), other);
    };

    for (const { technician, minutesAgo, lines } of chatStories) {
      const other = technicians.find(({ name }) => name === technician)?.accountId;
      // A wrong name in the stories stops the start, instead of leaving a chat out unnoticed.
      if (!other) throw new Error(`Nobody is called ${technician}`);
      lines.forEach(({ byTechnician, text }, index) => {
        // The lines are four minutes apart and the last falls on minutesAgo: three lines with
        // minutesAgo 30 come 38, 34 and 30 minutes before the start.
        const time = minutesAgo + (lines.length - 1 - index) * 4;
        write(byTechnician ? other : linId, byTechnician ? linId : other, time, text);
      });
      // Only what came within the last hour, and wasn't answered, is still unread.
      if (minutesAgo > 60 || !lines.at(-1)?.byTechnician) at(minutesAgo, () => readAll(linId, other));
    }

    regulars.forEach((customer, index) => {
      const { id } = accountWith(customer.phone);
      // The sets of lines are used in turn and start over when there are more customers than sets.
      const lines = customerLines[index % customerLines.length] ?? [];
      lines.forEach(({ byTechnician, text }, line) => {
        // Each customer wrote 2700 minutes before the previous one, with six minutes between
        // lines. The third line of the second customer lies 3000 + 2700 - 12 = 5688 minutes back.
        const time = 3000 + index * 2700 - line * 6;
        write(byTechnician ? shenId : id, byTechnician ? id : shenId, time, text);
      });
      // This comes 100 minutes after the first line, so it covers a set of up to 17 lines at six
      // minutes each.
      at(2900 + index * 2700, () => readAll(id, shenId));
    });

    write(zhouId, shenId, 18, '你好，今晚的单麻烦早一点到，家里老人九点要休息');

    const giver = technicians.find(({ accountId }) => accountId === shenId);
    // Without this technician the chats above remain and the long one is left out.
    if (!giver) return {};
    const shared = use(orders).all.filter(
      ({ customer, technician }) => customer.id === linId && technician === giver,
    );
    // Each of these may be undefined, and then the card that shows it isn't written.
    const visit = shared.find(({ status }) => status === 'COMPLETED');
    const upcoming = shared.find(({ status }) => status === 'ACCEPTED');
    const unpaid = shared.find(({ status }) => status === 'PENDING_PAYMENT');
    const [service] = servicesOf(giver);
    // To be called inside `at`, so that the coupon is given when its message is written and not
    // while this area opens.
    const grant = (templateId: string) => {
      const given = give(giver, { id: linId, name: lin.name }, templateId);
      return { given, message: { type: 'COUPON_GRANT', content: '[优惠券]', payload: describeGrant(given) } };
    };

    const fromShen = (minutesAgo: number, message: string | NewMessage) =>
      write(shenId, linId, minutesAgo, message);
    const fromLin = (minutesAgo: number, message: string | NewMessage) =>
      write(linId, shenId, minutesAgo, message);

    const fromPlatform = (minutesAgo: number, message: NewMessage) =>
      at(minutesAgo, () => post(between(shenId, linId), undefined, message));

    fromPlatform(4331, { type: 'SYSTEM', content: '为保障你的权益，请在平台内沟通和付款' });
    fromLin(4330, '你好，第一次约上门，需要准备什么吗？');
    fromShen(4327, '不用准备，我自带床单和毛巾。腾出一张床或者沙发旁边两米的地方就好。');
    fromShen(4325, picture('packed-bag'));
    if (service) {
      const { id: serviceItemId, name, subtitle, durationMinutes, priceCents, coverImageUrl } = service;
      const payload = { serviceItemId, name, subtitle, durationMinutes, priceCents, coverImageUrl };
      fromShen(4320, { type: 'SERVICE_ITEM', content: '[服务项目]', payload });
    }
    if (visit) fromLin(2890, { type: 'ORDER', content: '[订单]', payload: orderCard(visit) });
    fromLin(2888, '这单做完肩膀轻了好多，谢谢你 😊');
    fromShen(2880, {
      type: 'AUDIO',
      content: '[语音]',
      payload: { durationSeconds: 6, mimeType: 'audio/wav' },
      file: sampleVoice(6),
    });
    // The cover serves twice: as the thumbnail, and as the source of the width and height in the
    // payload.
    const cover = media('posts/foot-bath.webp', 'image/webp');
    fromShen(2878, {
      type: 'VIDEO',
      content: '[视频]',
      payload: { durationSeconds: 5, ...imageSizeOf(cover.bytes), mimeType: 'video/webm' },
      file: media('chats/foot-bath.webm', 'video/webm'),
      thumbnail: cover,
    });
    // The card is posted before the claim. The claim then finds a message with this grant and
    // edits it, just as in a live chat.
    at(2870, () => {
      const { given } = grant('gift-90');
      post(between(shenId, linId), shenId, {
        type: 'COUPON_GRANT',
        content: '[优惠券]',
        payload: describeGrant(given),
      });
      claim(given);
    });
    // Valid for 30 days of 1440 minutes, counted from the start of the demo and not from the date
    // of the message.
    fromLin(2860, {
      type: 'COUPON',
      content: '[优惠券]',
      payload: {
        name: '周年庆',
        discountType: 'FIXED_AMOUNT',
        fixedAmountCents: 3000,
        minimumServiceAmountCents: 20_000,
        validUntil: new Date(now().getTime() + 30 * 1440 * minute).toISOString(),
      },
    });
    fromLin(1450, picture('rainy-day'));
    fromLin(1449, '下雨了，路上小心');
    fromShen(1440, '带了伞，放心。');
    if (upcoming) fromLin(95, { type: 'ORDER', content: '[订单]', payload: orderCard(upcoming) });
    fromLin(94, {
      type: 'LOCATION',
      content: '西湖文化广场 B 座',
      payload: {
        latitude: 30.27836,
        longitude: 120.16394,
        name: '西湖文化广场 B 座',
        address: '杭州市拱墅区中山北路 581 号',
        accuracyMeters: 20,
      },
    });
    if (unpaid) {
      const payload = { ...orderCard(unpaid), workerDisplayName: giver.name };
      fromPlatform(92, { type: 'ORDER', content: '[订单]', payload });
    }
    fromShen(90, '收到定位，我从地铁 D 口出来走两分钟。');
    // Everything up to here is read on both sides. The two messages that follow, at 12 and 11
    // minutes, stay unread.
    at(88, () => readAll(linId, shenId));
    fromShen(12, '明天的时间我留好了。天冷，要不要加一份热敷？');
    // The chat ends with a coupon that nobody has claimed. The test of the conversations takes the
    // last message to be this one.
    at(11, () => post(between(shenId, linId), shenId, grant('gift-20').message));
    return {};
  },
};

/**
 * Reads the file at once, relative to this module, so a missing file shows when the area opens and
 * not when the message is played.
 */
const media = (path: string, type: string) => ({
  type,
  bytes: new Uint8Array(readFileSync(new URL(`../media/${path}`, import.meta.url))),
});

function picture(name: string): NewMessage {
  const file = media(`posts/${name}.webp`, 'image/webp');
  const payload = { ...imageSizeOf(file.bytes), mimeType: file.type };
  return { type: 'IMAGE', content: '[图片]', payload, file };
}
