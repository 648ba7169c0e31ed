/*
 * Plays the staff in the support chat. It listens to customer messages, waits a moment and answers
 * the latest one through the chat's own answer function. Words, message kind and the customer's
 * orders decide between a recommended technician, an order card and a fixed sentence. The name in
 * talk.admin tells whether somebody has already taken the chat.
 */
import type { WireOf } from '#api/json/index.ts';
import type { SupportRecommendation } from '#api/support-chat-models.ts';
import type { Area } from '../area.ts';
import type { Order } from '../orders/order.ts';
import { metersBetween } from '../world/places.ts';
import { technicians as everybody } from '../world/technicians.ts';
import { accountBlocks } from './account-blocks.ts';
import { type SupportPost, type SupportTalk, supportChat, supportOrder } from './support-chat.ts';
import { technicians } from './technicians.ts';
import { timetable } from './timetable.ts';

const admin = '小栖';
const greeting = `你好，我是客服${admin}，很高兴为你服务 😊`;

/**
 * Looked up before the words. Text has no entry here and falls through to byWord.
 */
const byKind: Readonly<Record<string, string>> = {
  IMAGE: '照片收到了，我放大看一下细节，稍等。',
  AUDIO: '语音听到了，我这就帮你核实。',
  VIDEO: '视频收到了，我看完马上回你。',
  ORDER: '这个订单我查到了。需要改时间、退款，还是对服务有疑问？',
};

/** What the staff knows an answer to. The first that fits counts. */
const byWord: readonly (readonly [RegExp, string])[] = [
  [/谢谢|感谢|好的/, '不客气，有需要随时找我。祝你今天轻松一点～'],
  [/优惠|券/, '可用的优惠券都在“我的 - 优惠券”里，下单时会自动选最划算的一张。'],
  [/发票/, '可以开电子发票。把订单发给我，再告诉我抬头和税号就行。'],
  [/隐私|安全|投诉/, '我们很重视这件事，已经帮你记录。也可以看看安全说明：www.lanqihui.cn/help 。'],
  [/你好|在吗|您好/, '在的，请说。'],
];
const otherwise = '明白了。方便的话再说具体一点，或者发一张截图，我帮你看。';

/** Somebody of the staff, who answers within seconds unless a test plays them. */
export const supportStaff: Area = {
  name: 'supportStaff',
  open({ use }) {
    const { answer, onPost, ordersOf } = use(supportChat);
    const { describe } = use(technicians);
    const { haveBlock } = use(accountBlocks);
    const { byItself } = use(timetable);

    // Without a place it asks for one and stops. The LOCATION message that follows leads back
    // here, now with a place.
    const recommend = (talk: SupportTalk) => {
      const { location } = talk;
      if (!location) {
        answer(talk, '想在哪里做？把地址发给我，我看看附近谁有空。');
        answer(talk, { type: 'LOCATION_REQUEST', content: '[邀请发送位置]' });
        return;
      }
      // Nearest by the technicians' base, after leaving out those offline, still applying or
      // blocked. If nobody remains, the customer gets no message.
      const nearest = everybody
        .filter(
          ({ marks, accountId }) =>
            !marks.has('offline') && !marks.has('applying') && !haveBlock(talk.accountId, accountId),
        )
        .sort((one, other) => metersBetween(one.base, location) - metersBetween(other.base, location))[0];
      if (!nearest) return;
      const { marks, yearsExperience } = nearest;
      answer(talk, `${location.name}附近，${nearest.name}这两天还有空，客人评价很好：`);
      answer(talk, {
        type: 'WORKER_RECOMMENDATION',
        content: '[推荐技师]',
        payload: {
          gold: !marks.has('new') && yearsExperience >= 5,
          location,
          locationMessageId: String(location.id),
          worker: describe(nearest, location),
        } satisfies WireOf<typeof SupportRecommendation>,
      });
    };

    // The order of the tests matters: a text with both 附近 and 订单 gets a recommendation. An account
    // without orders gets a fixed sentence even when it asks about one.
    const respond = (talk: SupportTalk, { type, content: said }: SupportPost) => {
      const content = said ?? '';
      if (type === 'LOCATION' || /推荐|附近|技师/.test(content)) return recommend(talk);
      const order = likelyOrder(ordersOf(talk.accountId));
      if (type === 'TEXT' && /订单|退款|取消|改时间/.test(content) && order) {
        answer(talk, '是这个订单吗？点开可以看进度，也可以直接申请退款。');
        answer(talk, { type: 'ORDER', content: '[订单]', payload: supportOrder(order, talk.accountId) });
        return;
      }
      answer(talk, byKind[type] ?? byWord.find(([word]) => word.test(content))?.[1] ?? otherwise);
    };

    onPost((talk, post) => {
      // The app shares where the customer wants to be visited by itself.
      if (post.payload?.automatic) return;
      // The wait also lets the location route finish, which sets talk.location only after the
      // listeners ran.
      byItself(2500, () => {
        // Of several quick messages only the last is answered; the timers of the earlier ones end
        // here.
        const isLast = talk.posts.filter(({ senderType }) => senderType === 'CUSTOMER').at(-1) === post;
        if (!isLast) return;
        // Greets once. If somebody was entered by the answer action, that name stays and no
        // greeting comes.
        if (!talk.admin) {
          talk.admin = admin;
          answer(talk, greeting);
        }
        respond(talk, post);
      });
    });
    return {};
  },
};

/** The one that somebody probably means: the next visit, or else the last one. */
function likelyOrder(orders: readonly Order[]): Order | undefined {
  // Sorts a copy, as the caller's list is read-only. The earliest order still open wins; if all
  // are completed or cancelled, the latest one does.
  const byTime = [...orders].sort((one, other) => one.startAt.getTime() - other.startAt.getTime());
  return byTime.find(({ status }) => status !== 'COMPLETED' && status !== 'CANCELLED') ?? byTime.at(-1);
}
