/*
 * Answers chat messages for people who don't have the app open. Each message from an app sets two
 * timers: after 1.5 seconds it is marked as read, and after 3.5 seconds an answer is posted. The
 * answer comes from the tables by kind or by word, and otherwise from the state of the visit that
 * the two share. Nothing is stored here; presence, the last message and the earlier answers are
 * looked up when a timer runs.
 */
import type { OutgoingType } from '#features/messages/domain/conversation-repository.ts';
import type { Area } from '../area.ts';
import type { Order, OrderStatus } from '../orders/order.ts';
import { technicians } from '../world/technicians.ts';
import { type Conversation, conversations, type Message } from './conversations.ts';
import { coupons } from './coupons.ts';
import { orders } from './orders.ts';
import { realtime } from './realtime.ts';
import { timetable } from './timetable.ts';

/** What a technician says of the visit that is next. */
const aboutVisit: Readonly<Record<OrderStatus, readonly string[]>> = {
  PENDING_PAYMENT: ['看到你的预约了，付款后我这边就能确认。', '时间先帮你留着，付款后就定下来。'],
  PENDING_WORKER_ACCEPTANCE: ['收到，我看一下路上要多久，马上确认。', '稍等，我核对一下当天的行程。'],
  ACCEPTED: ['好的，我准时到。需要加热敷的话提前说一声。', '没问题，出发前我再给你发消息。'],
  EN_ROUTE: ['在路上了，地图上能看到我的位置。', '快了，过了前面的红绿灯就到。'],
  ARRIVED: ['我到楼下了，麻烦开一下门。', '到门口了，服务码准备好就可以开始。'],
  IN_SERVICE: ['手上正忙着，做完回你。'],
  COMPLETED: ['今天多喝点温水，早点休息。', '有哪里不舒服随时告诉我。下次想约哪天？'],
  CANCELLED: ['没关系，等你方便的时候再约。'],
};
const withoutVisit = ['你好，想放松哪里？我帮你看看做哪个项目合适。', '在的，最近肩颈和助眠约的人比较多。'];
const ofCustomer = ['好的，谢谢！', '收到，到时候见。', '明白了，我提前把客厅收拾一下。', '嗯嗯，辛苦啦。'];

/**
 * The `satisfies` clause demands an answer for each kind that can be sent, so a new kind without
 * one doesn't compile.
 */
const byKind: Readonly<Record<string, string>> = {
  IMAGE: '照片看到了。',
  AUDIO: '听到了，好的。',
  VIDEO: '看了，心里有数了。',
  LOCATION: '收到定位。',
  ORDER: '这单我看到了，有什么要调整的告诉我。',
  SERVICE_ITEM: '这个看着不错，我选个时间。',
  COUPON_GRANT: '领到了，谢谢！',
} satisfies Record<Exclude<OutgoingType, 'TEXT'>, string>;
/**
 * The first match wins, so a text with both thanks and a good night gets the answer to the thanks.
 */
const byWord: readonly (readonly [RegExp, string])[] = [
  [/谢谢|辛苦/, '不客气 😊'],
  [/晚安/, '晚安，好梦。'],
  [/楼下|门口|开门/, '好，马上来。'],
];

/** What customers ask a technician whom they haven't booked. */
const byQuestion: readonly (readonly [RegExp, string])[] = [
  [/有空|几点|[今明后]天|周[一二三四五六日末]/, '可以的。在我主页选好时间，我收到就确认。'],
  [/多少钱|价格|优惠/, '价格都写在主页上，没有别的收费。'],
  [/[疼痛酸麻僵]/, '先别急，到了我看看是哪里紧，再慢慢放松。'],
];

/** People who answer within seconds, unless they have the app open themselves or a test plays them. */
export const conversationPartners: Area = {
  name: 'conversationPartners',
  open({ use }) {
    const { onMessage, otherOf, post, markRead } = use(conversations);
    const { all } = use(orders);
    const { claim, grantNamed } = use(coupons);
    const { byItself } = use(timetable);
    const { adapter } = use(realtime).conversations;

    // The visit that two people would talk about: of those not over, the one that starts first, or
    // else the last in the list of orders. It is undefined only if they share no order at all. The
    // sort works on the filtered copy and leaves the orders' own list as it is.
    const nextVisit = (one: string, other: string): Order | undefined => {
      const shared = all.filter(({ customer, technician }) => {
        const parties = [customer.id, technician.accountId];
        return parties.includes(one) && parties.includes(other);
      });
      const isOver = ({ status }: Order) => status === 'COMPLETED' || status === 'CANCELLED';
      return (
        shared
          .filter((order) => !isOver(order))
          .sort((a, b) => a.startAt.getTime() - b.startAt.getTime())[0] ?? shared.at(-1)
      );
    };

    const answerTo = ({ type, content }: Message, conversation: Conversation, answererId: string) => {
      const isTechnician = technicians.some(({ accountId }) => accountId === answererId);
      const visit = nextVisit(...conversation.members);
      // Questions about prices and times are understood only by a technician with whom the
      // customer has no order yet, not even a past one. byWord is still tried first.
      const words = isTechnician && !visit ? [...byWord, ...byQuestion] : byWord;
      const said = type === 'TEXT' ? words.find(([word]) => word.test(content))?.[1] : byKind[type];
      if (said) return said;
      const answers = isTechnician ? (visit ? aboutVisit[visit.status] : withoutVisit) : ofCustomer;
      // One after the other: whoever writes again gets another answer.
      const answered = [...conversation.messages.values()].filter(({ sender }) => sender?.id === answererId);
      // The number of messages that the answerer has in this chat picks the line: with two lines
      // to choose from and three messages so far, 3 % 2 is 1, the second line.
      return answers[answered.length % answers.length] ?? '';
    };

    onMessage((conversation, message) => {
      const { sender, payload, type, clientMessageId } = message;
      // Only what came from an app, or the two would answer each other for ever.
      if (!sender || !clientMessageId) return;
      const answererId = otherOf(conversation, sender.id);
      // A function, because the person may open or close the app between the message and the
      // timer.
      const isPresent = () => adapter.rooms.has(answererId);
      const isLast = () => [...conversation.messages.values()].at(-1) === message;
      byItself(1500, () => {
        if (!isPresent()) markRead(conversation, answererId);
      });
      byItself(3500, () => {
        // Whoever writes several lines gets one answer.
        if (isPresent() || !isLast()) return;
        // Claimed before the thanks are posted, and after isLast was asked, since the claim
        // replaces the message in the conversation with an edited one.
        if (type === 'COUPON_GRANT') claim(grantNamed(String(payload?.grantId), () => true));
        // Posted without a clientMessageId, which is what keeps this answer from being answered in
        // turn.
        post(conversation, answererId, {
          type: 'TEXT',
          content: answerTo(message, conversation, answererId),
        });
      });
    });
    return {};
  },
};
