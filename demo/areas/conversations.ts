/*
 * Keeps the chats between two people and lets the app read and write them. The functions post,
 * edit, remove and markRead each change the messages or read marks and then call record, which
 * adds a numbered event to the log and sends it to both members. A device that missed events
 * fetches them by number. What an app sends first passes through `kinds`, which makes content of
 * each kind of request, and then reaches post. Other areas use the returned functions and so leave
 * the same trail in the log.
 */
import { randomUUID } from 'node:crypto';
import type { Context } from 'hono';
import type {
  ConversationEventModel,
  ConversationEventPageModel,
  ConversationMessageModel,
  ConversationModel,
  ConversationPageModel,
  ConversationServiceBookingModel,
  ConversationSharedOrderModel,
  ConversationSharedServiceItemModel,
} from '#api/conversations-models.ts';
import type { JsonObject, WireOf } from '#api/json/index.ts';
import type { OutgoingType } from '#features/messages/domain/conversation-repository.ts';
import type { Area } from '../area.ts';
import { Refusal, succeed } from '../envelope.ts';
import { imageSizeOf } from '../image-size.ts';
import { type Order, totalOf } from '../orders/order.ts';
import { pageOf } from '../page-of.ts';
import { technicians as everybody } from '../world/technicians.ts';
import { accountBlocks } from './account-blocks.ts';
import { coupons } from './coupons.ts';
import { orders } from './orders.ts';
import { realtime } from './realtime.ts';
import { type DemoAccount, sessions } from './sessions.ts';
import { technicians } from './technicians.ts';
import { timetable } from './timetable.ts';
import { uploadedBytes, uploads } from './uploads.ts';
import { workerSchedules } from './worker-schedules.ts';

type Event = WireOf<typeof ConversationEventModel>;
export type Message = WireOf<typeof ConversationMessageModel>;

/**
 * The log tells how a conversation came about, and the messages are what stands now. The order of
 * the two members has no meaning.
 */
export interface Conversation {
  readonly id: string;
  readonly members: readonly [string, string];
  /** Everything that has happened. */
  readonly log: Event[];
  /**
   * By id, the oldest first. A Map keeps the place of a key whose value is replaced, so an edited
   * message stays where it was, and the last value is the latest message.
   */
  readonly messages: Map<string, Message>;
  /** How many there have been, with those that were deleted. */
  written: number;
  /** By member, the last event that they have read. */
  readonly read: Map<string, number>;
  /**
   * Moved on by new messages alone. Edits, removals and read marks don't bring a conversation to
   * the top of the list.
   */
  updatedAt: Date;
}

export interface MessageFile {
  readonly type: string;
  readonly bytes: Uint8Array<ArrayBuffer>;
}

export interface NewMessage {
  readonly type: string;
  readonly content: string;
  readonly payload?: JsonObject;
  readonly clientMessageId?: string;
  /**
   * The bytes don't become part of the message. They are kept aside and fetched through a route of
   * their own.
   */
  readonly file?: MessageFile;
  readonly thumbnail?: MessageFile;
}

interface MessageFiles {
  readonly file: MessageFile;
  readonly thumbnail?: MessageFile;
}

/**
 * Events are numbered from the seconds since this day. A start exactly one day after it makes
 * `before` 86400, and the first event of each chat 86401. The numbers stay above those of an
 * earlier run as long as a chat had fewer events than seconds went by between the two starts.
 */
const numberedSince = Date.UTC(2020, 0, 1);

// biome-ignore lint/suspicious/noExplicitAny: each kind of message knows its own form.
type MessageForm = any;
type Content = Omit<NewMessage, 'type' | 'clientMessageId'>;

/** What people write each other. Each conversation is a log of events, which every device follows by itself. */
export const conversations = {
  name: 'conversations',
  open({ api, use }) {
    const { accountOf, accountNamed } = use(sessions);
    const { expectNoBlock } = use(accountBlocks);
    const { now } = use(timetable);
    const channel = use(realtime).conversations;
    const { all: allOrders } = use(orders);
    const { give, describeGrant, onGrantChange } = use(coupons);
    const { servicesOf } = use(workerSchedules);
    const all: Conversation[] = [];
    /**
     * A device stays signed in when the backend starts again, and keeps what it knows of chats. So they and their messages
     * are named alike after every start, and what happens is numbered from a higher number on.
     */
    const before = Math.floor((now().getTime() - numberedSince) / 1000);
    // The number of the latest event, or `before` itself while the log is empty.
    const latestOf = ({ log }: Conversation) => before + log.length;
    // While this is false, events are logged but not sent to any device.
    let isHeard = true;
    // By message id, so that neither messages nor events carry the bytes.
    const files = new Map<string, MessageFiles>();
    const listeners: ((conversation: Conversation, message: Message) => void)[] = [];

    // The account must exist, as the cast hides that accountNamed may find nobody. A message keeps
    // the name and picture found here, so a later change of either doesn't reach messages already
    // written.
    const personOf = (accountId: string) => {
      const { id, name, avatarUrl } = accountNamed(accountId) as DemoAccount;
      const isWorker = everybody.some((technician) => technician.accountId === id);
      return { id, displayName: name, avatarUrl, isWorker };
    };
    // Expects a member. For anybody else it would return the first member, which is why requests
    // go through `named` before.
    const otherOf = ({ members }: Conversation, accountId: string) =>
      members[0] === accountId ? members[1] : members[0];

    const between = (one: string, other: string): Conversation => {
      const known = all.find(({ members }) => members.includes(one) && members.includes(other));
      if (known) return known;
      // The ids are sorted, so the name is the same whoever begins: account-b writing to account-a
      // gives `chat-a-b`.
      const started: Conversation = {
        id: ['chat', ...[one, other].sort()].join('-').replaceAll('account-', ''),
        members: [one, other],
        log: [],
        messages: new Map(),
        written: 0,
        read: new Map(),
        updatedAt: now(),
      };
      all.push(started);
      return started;
    };

    const record = (
      conversation: Conversation,
      event: Pick<Event, 'type' | 'message' | 'payload'>,
      by?: string,
    ) => {
      // The number is worked out before the push, so it is one more than that of the latest event.
      // The event's own fields come first and can't override the id, the number or the time.
      const entry: Event = {
        ...event,
        id: randomUUID(),
        conversationId: conversation.id,
        sequence: latestOf(conversation) + 1,
        actorAccountId: by,
        createdAt: now().toISOString(),
      };
      conversation.log.push(entry);
      if (!isHeard) return;
      // The sender gets the event too, since the person may have the chat open on another device.
      for (const member of conversation.members) channel.to(member).emit('conversation.event', entry);
    };

    /** The same client message id is the same message, however often it is sent. Without a sender it is the platform's. */
    const post = (conversation: Conversation, senderId: string | undefined, sent: NewMessage): Message => {
      const { file, thumbnail, clientMessageId, ...content } = sent;
      // Both the client id and the sender have to match, as two people may happen to use the same
      // id. A message without a client id is new each time, and a removed one is no longer found.
      const earlier = [...conversation.messages.values()].find(
        (message) =>
          clientMessageId !== undefined &&
          message.clientMessageId === clientMessageId &&
          message.sender?.id === senderId,
      );
      if (earlier) return earlier;
      // `written` doesn't go down when a message is removed, so after three messages and one
      // removal the next ends in -4 and no id returns. The sequence is the number that record is
      // about to give the event, so nothing may be logged in between.
      const message: Message = {
        ...content,
        id: `${conversation.id}-${++conversation.written}`,
        conversationId: conversation.id,
        sender: senderId === undefined ? undefined : personOf(senderId),
        clientMessageId,
        sequence: latestOf(conversation) + 1,
        createdAt: now().toISOString(),
      };
      conversation.messages.set(message.id, message);
      conversation.updatedAt = now();
      // Stored before the event goes out, because a device may ask for the file as soon as it
      // hears of the message.
      if (file) files.set(message.id, { file, thumbnail });
      record(conversation, { type: 'MESSAGE_CREATED', message }, senderId);
      // Comes last, when the message is stored and logged, so a listener may write to the same
      // conversation. A repeated message has returned above and doesn't reach the listeners again.
      for (const listener of listeners) listener(conversation, message);
      return message;
    };

    // Puts a new object in place of the old, because the event that created the message still
    // holds the old one. The id and the sequence stay, so an edited message keeps its place and
    // doesn't become unread again. The id has to be one that the conversation holds.
    const edit = (conversation: Conversation, id: string, change: Partial<Message>) => {
      const message = {
        ...(conversation.messages.get(id) as Message),
        ...change,
        editedAt: now().toISOString(),
      };
      conversation.messages.set(id, message);
      record(conversation, { type: 'MESSAGE_EDITED', message }, message.sender?.id);
    };

    // The earlier events stay in the log. A device that follows it learns from this one which id
    // is gone.
    const remove = (conversation: Conversation, id: string) => {
      conversation.messages.delete(id);
      record(conversation, { type: 'MESSAGE_DELETED', payload: { messageId: id } });
    };

    const markRead = (conversation: Conversation, accountId: string, through = latestOf(conversation)) => {
      // The mark moves forward only; an older or equal number is ignored and logs nothing. Reading
      // is an event itself: whoever reads through 10 causes event 11, which doesn't count as
      // unread because only messages are counted.
      if (through <= (conversation.read.get(accountId) ?? 0)) return;
      conversation.read.set(accountId, through);
      record(conversation, { type: 'READ_UPDATED', payload: { lastReadSequence: through } }, accountId);
    };

    // Counts what others wrote after the reader's mark. Messages of the platform have no sender,
    // so they count for both members.
    const unreadOf = (conversation: Conversation, accountId: string) =>
      [...conversation.messages.values()].filter(
        ({ sender, sequence }) =>
          sender?.id !== accountId && (sequence ?? 0) > (conversation.read.get(accountId) ?? 0),
      ).length;

    // The most recently written first. A conversation that was opened without a word has an empty
    // log and isn't listed.
    const ofAccount = (accountId: string) =>
      all
        .filter(({ members, log }) => members.includes(accountId) && log.length > 0)
        .sort((one, other) => other.updatedAt.getTime() - one.updatedAt.getTime());

    // The same conversation as one member sees it: the counterpart, the unread count and the read
    // mark depend on accountId.
    const describe = (conversation: Conversation, accountId: string): WireOf<typeof ConversationModel> => {
      const last = [...conversation.messages.values()].at(-1);
      return {
        id: conversation.id,
        counterpart: personOf(otherOf(conversation, accountId)),
        lastMessage: last && { preview: last.content, createdAt: last.createdAt },
        unreadCount: unreadOf(conversation, accountId),
        latestSequence: latestOf(conversation),
        lastReadSequence: conversation.read.get(accountId) ?? 0,
        updatedAt: conversation.updatedAt.toISOString(),
      };
    };

    /** The conversation that a request names, if the person takes part in it. */
    const named = (c: Context) => {
      const { id } = accountOf(c);
      const conversation = all.find((candidate) => candidate.id === c.req.param('id'));
      // An unknown id and a conversation between other people get the same answer.
      if (!conversation?.members.includes(id)) {
        throw new Refusal(404, 'CONVERSATION_NOT_FOUND', '会话不存在');
      }
      return { conversation, accountId: id, otherId: otherOf(conversation, id) };
    };
    const messageOf = (c: Context) => {
      // Goes through `named`, so messages and their files are found for members only.
      const message = named(c).conversation.messages.get(c.req.param('messageId') ?? '');
      if (!message) throw new Refusal(404, 'MESSAGE_NOT_FOUND', '消息不存在或已删除');
      return message;
    };

    api.get('/account/conversations', (c) => {
      const { id } = accountOf(c);
      const page = pageOf(c, ofAccount(id), (conversation) => describe(conversation, id));
      return succeed(c, { ...page, suppressedConversationIds: [] } satisfies WireOf<
        typeof ConversationPageModel
      >);
    });
    api.post('/account/conversations/direct', async (c) => {
      const { id } = accountOf(c);
      const { targetAccountId } = await c.req.json();
      // Nobody can open a chat with themselves, and an unknown account is refused before `between`
      // could start one.
      if (!accountNamed(targetAccountId) || targetAccountId === id) {
        throw new Refusal(404, 'ACCOUNT_NOT_FOUND', '用户不存在');
      }
      expectNoBlock(id, targetAccountId);
      return succeed(c, describe(between(id, targetAccountId), id));
    });
    api.get('/account/conversations/:id/events', (c) => {
      const { log } = named(c).conversation;
      // Turns an event number into a position in the log. With `before` 1000 and five events,
      // afterSequence 1002 gives 2, so events 1003 to 1005 follow, the cursor is 1005 and hasMore
      // is false. A number from before this start gives 0, and the device gets the log from its
      // beginning.
      const after = Math.max(Number(c.req.query('afterSequence') ?? 0) - before, 0);
      const items = log.slice(after, after + Number(c.req.query('limit') ?? 100));
      return succeed(c, {
        items,
        cursorSequence: before + after + items.length,
        latestSequence: before + log.length,
        hasMore: after + items.length < log.length,
      } satisfies WireOf<typeof ConversationEventPageModel>);
    });
    api.post('/account/conversations/:id/events/ack', (c) => {
      // Nothing is stored for an acknowledgement. The call just refuses people who aren't members.
      named(c);
      return succeed(c, {});
    });
    api.post('/account/conversations/:id/read', async (c) => {
      const { conversation, accountId } = named(c);
      const { afterSequence } = await c.req.json();
      // Limited to the latest event, so a number that is too high can't mark future messages as
      // read.
      markRead(conversation, accountId, Math.min(afterSequence, latestOf(conversation)));
      return succeed(c, {});
    });

    /** What people send, by its kind. */
    const kinds: {
      /**
       * There has to be an entry for each kind that can be sent, and each becomes a route below.
       * Some entries use sharedOrders and servicesBy, which are declared further down; that works
       * because they run on a request, when `open` has finished.
       */
      readonly [Type in OutgoingType]: (wish: MessageForm, c: Context) => Content | Promise<Content>;
    } = {
      TEXT: ({ content }) => ({ content }),
      // The client id is taken out, so that the payload holds nothing but the place.
      LOCATION: ({ clientMessageId: _, ...place }) => ({ content: place.name, payload: place }),
      ORDER({ orderId }, c) {
        // Only an order between these two people can be shared, whichever of them sends it.
        const order = sharedOrders(named(c)).find(({ id }) => id === orderId);
        if (!order) throw new Refusal(404, 'ORDER_NOT_FOUND', '订单不存在');
        return { content: '[订单]', payload: orderCard(order) };
      },
      COUPON_GRANT({ templateId }, c) {
        const { accountId, otherId } = named(c);
        const technician = everybody.find((candidate) => candidate.accountId === accountId);
        const customer = accountNamed(otherId);
        if (!technician || !customer) throw new Refusal(403, 'WORKER_ONLY', '只有技师可以发放优惠券');
        // The payload shows the grant as it is now. Later changes find this message again by the
        // grantId in it.
        return { content: '[优惠券]', payload: describeGrant(give(technician, customer, templateId)) };
      },
      SERVICE_ITEM({ serviceItemId }, c) {
        const { accountId } = named(c);
        const service = servicesBy(accountId).find((candidate) => candidate.serviceItemId === serviceItemId);
        if (!service) throw new Refusal(404, 'SERVICE_ITEM_NOT_FOUND', '服务项目已下架');
        return { content: '[服务项目]', payload: service };
      },
      // The smallest preview travels inside the message as base64 and needs no further request.
      // The image and its thumbnail are kept as files, and the size is read from the image itself.
      async IMAGE({ file, thumbnail, immediateThumbnail }) {
        const image = await fileOf(file);
        const preview = Buffer.from((await fileOf(immediateThumbnail)).bytes);
        return {
          content: '[图片]',
          payload: {
            ...imageSizeOf(image.bytes),
            mimeType: image.type,
            immediateThumbnailBase64: preview.toString('base64'),
          },
          file: image,
          thumbnail: await fileOf(thumbnail),
        };
      },
      async AUDIO({ file, durationSeconds }) {
        const recording = await fileOf(file);
        // The fields of a form arrive as text, so the duration is turned into a number.
        const payload = { durationSeconds: Number(durationSeconds), mimeType: recording.type };
        return { content: '[语音]', payload, file: recording };
      },
      async VIDEO({ file, thumbnail, durationSeconds }) {
        const video = await fileOf(file);
        const payload = { durationSeconds: Number(durationSeconds), mimeType: video.type };
        return { content: '[视频]', payload, file: video, thumbnail: await fileOf(thumbnail) };
      },
    };
    for (const [type, read] of Object.entries(kinds)) {
      // Such as `/messages/coupon-grant`.
      const path = type === 'TEXT' ? '' : `/${type.toLowerCase().replaceAll('_', '-')}`;
      api.post(`/account/conversations/:id/messages${path}`, async (c) => {
        const { conversation, accountId, otherId } = named(c);
        expectNoBlock(accountId, otherId);
        // Kinds with files come as a form and the others as JSON. Both give an object with a
        // clientMessageId.
        const isForm = c.req.header('content-type')?.startsWith('multipart/');
        const wish = isForm ? await c.req.parseBody() : await c.req.json();
        const { clientMessageId } = wish;
        const isKnown = [...conversation.messages.values()].some(
          (message) => message.clientMessageId === clientMessageId && message.sender?.id === accountId,
        );
        // Whatever else a message does, such as giving a coupon away, happens once.
        const content = isKnown ? { content: '' } : await read(wish, c);
        return succeed(c, post(conversation, accountId, { ...content, type, clientMessageId }));
      });
    }
    // A video that came through the uploads area ends in the same post, so a repeat with the same
    // clientMessageId gives back the first message. Here the thumbnail may be missing.
    use(uploads).takeUploads('/account/conversations/:id/uploads', async (upload, c) => {
      const { conversation, accountId } = named(c);
      const { thumbnail } = await c.req.parseBody();
      const { durationSeconds, clientMessageId, mimeType } = upload;
      return post(conversation, accountId, {
        type: 'VIDEO',
        content: '[视频]',
        payload: { durationSeconds, mimeType },
        clientMessageId,
        file: { type: mimeType, bytes: uploadedBytes(upload) },
        thumbnail: thumbnail ? await fileOf(thumbnail) : undefined,
      });
    });

    // Makes two routes of one table. Without a thumbnail, its route serves the file itself.
    for (const [path, find] of [
      ['file', ({ file }: MessageFiles) => file],
      ['thumbnail', ({ file, thumbnail }: MessageFiles) => thumbnail ?? file],
    ] as const) {
      api.get(`/account/conversations/:id/messages/:messageId/${path}`, (c) => {
        const held = files.get(messageOf(c).id);
        if (!held) throw new Refusal(404, 'FILE_NOT_FOUND', '文件已过期');
        const { bytes, type } = find(held);
        return c.body(bytes, 200, { 'Content-Type': type });
      });
    }

    // The orders in which one of the two is the customer and the other the technician, the newest
    // first. It takes what `named` returns, so membership has been checked by then.
    const sharedOrders = ({ accountId, otherId }: { readonly accountId: string; readonly otherId: string }) =>
      allOrders
        .filter(({ customer, technician }) => {
          const parties = [customer.id, technician.accountId];
          return parties.includes(accountId) && parties.includes(otherId);
        })
        .sort((one, other) => other.createdAt.getTime() - one.createdAt.getTime());
    // Somebody who isn't a technician has no services, so the result is an empty list and not a
    // refusal.
    const servicesBy = (accountId: string): WireOf<typeof ConversationSharedServiceItemModel>[] => {
      const technician = everybody.find((candidate) => candidate.accountId === accountId);
      return (technician ? servicesOf(technician) : []).map((service) => ({
        serviceItemId: service.id,
        name: service.name,
        subtitle: service.subtitle,
        durationMinutes: service.durationMinutes,
        priceCents: service.priceCents,
        coverImageUrl: service.coverImageUrl,
      }));
    };

    api.get('/account/conversations/:id/orders', (c) =>
      succeed(c, {
        items: sharedOrders(named(c)).map(
          (order): WireOf<typeof ConversationSharedOrderModel> => ({
            ...orderCard(order),
            workerDisplayName: order.technician.name,
          }),
        ),
      }),
    );
    api.post('/account/conversations/:id/orders/statuses', async (c) => {
      const { orderIds } = await c.req.json();
      // Ids of orders that these two don't share are left out of the answer without a refusal.
      const known = sharedOrders(named(c)).filter(({ id }) => orderIds.includes(id));
      return succeed(c, { items: known.map(({ id, status }) => ({ orderId: id, status })) });
    });
    api.get('/account/conversations/:id/orders/:orderId/access', (c) => {
      const party = named(c);
      const order = sharedOrders(party).find(({ id }) => id === c.req.param('orderId'));
      if (!order) throw new Refusal(404, 'ORDER_NOT_FOUND', '订单不存在');
      // sharedOrders has made sure that the person is one of the two parties, so whoever isn't the
      // customer is the technician.
      return succeed(c, { viewerRole: order.customer.id === party.accountId ? 'CUSTOMER' : 'WORKER' });
    });
    api.get('/account/conversations/:id/service-items', (c) =>
      succeed(c, { items: servicesBy(named(c).accountId) }),
    );
    api.get('/account/conversations/:id/messages/:messageId/booking', (c) => {
      const { sender, payload } = messageOf(c);
      // The technician is whoever sent the message, not whoever opens it. A card that a customer
      // sent therefore can't be booked from.
      const technician = everybody.find(({ accountId }) => accountId === sender?.id);
      if (!technician) throw new Refusal(409, 'CUSTOMER_WORKER_NOT_AVAILABLE', '该技师暂时无法预约');
      return succeed(c, {
        worker: use(technicians).describe(technician, undefined),
        serviceItemId: String(payload?.serviceItemId),
      } satisfies WireOf<typeof ConversationServiceBookingModel>);
    });

    // Both see at once what becomes of a coupon.
    onGrantChange((grant) => {
      for (const conversation of all) {
        for (const { id, payload } of conversation.messages.values()) {
          // The edit replaces the value of a key that is already there, which neither adds to the
          // Map nor reorders it, so this loop over its values still comes to an end. If a grant
          // stands in several messages, each of them is edited.
          if (payload?.grantId === grant.id) edit(conversation, id, { payload: describeGrant(grant) });
        }
      }
    });

    return {
      between,
      post,
      markRead,
      otherOf,
      orderCard,
      /** Calls the listener with each message that somebody has sent. */
      onMessage: (listener: (typeof listeners)[number]) => void listeners.push(listener),
      unreadCount: (accountId: string) =>
        ofAccount(accountId).reduce((sum, conversation) => sum + unreadOf(conversation, accountId), 0),
      actions: {
        /** Somebody writes to somebody else. */
        write: (senderId: string, receiverId: string, message: string | NewMessage) =>
          post(
            between(senderId, receiverId),
            senderId,
            typeof message === 'string' ? { type: 'TEXT', content: message } : message,
          ).id,
        /** Somebody has written a lot, and no device has heard of it. Returns the last line. */
        fill: (senderId: string, receiverId: string, count: number) => {
          const conversation = between(senderId, receiverId);
          const lineAt = (sequence: number) => `第 ${sequence} 条`;
          // The loop has no `await`, so no message of anybody else can fall into the silence.
          isHeard = false;
          for (let index = 0; index < count; index += 1) {
            post(conversation, senderId, { type: 'TEXT', content: lineAt(conversation.log.length + 1) });
          }
          isHeard = true;
          return lineAt(conversation.log.length);
        },
        /** What two people have written, the oldest first. */
        messagesOf: (one: string, other: string) => [...between(one, other).messages.values()],
        edit: (one: string, other: string, messageId: string, content: string) =>
          edit(between(one, other), messageId, { content }),
        remove: (one: string, other: string, messageId: string) => remove(between(one, other), messageId),
        markRead: (reader: string, other: string) => markRead(between(reader, other), reader),
      },
    };
  },
} satisfies Area;

/**
 * A card shows the order as it was when the card was made. The app can ask `/orders/statuses` for
 * the present state. The duration covers the whole visit: 60 minutes with quantity 2 are 120.
 */
export const orderCard = (order: Order) => ({
  orderId: order.id,
  orderNo: order.orderNo,
  status: order.status,
  serviceName: order.service.name,
  serviceCoverImageUrl: order.service.coverImageUrl,
  appointmentStartAt: order.startAt.toISOString(),
  durationMinutes: order.service.durationMinutes * order.quantity,
  paidTotalCents: totalOf(order.price),
});

/**
 * These endings go before the type that the upload names itself, which counts for all other files.
 */
const typesByExtension: Readonly<Record<string, string>> = {
  ogg: 'audio/ogg',
  mp4: 'video/mp4',
  webm: 'video/webm',
  mov: 'video/quicktime',
};

/** An uploaded file. The app doesn't say of each what it is. */
export async function fileOf(uploaded: unknown): Promise<MessageFile> {
  const file = uploaded as File;
  // The part after the last dot, so `voice.ogg` gives `ogg`. A name without a dot is taken whole,
  // and capital letters such as `MP4` don't match the table, which leaves the upload's own type.
  const extension = file.name.slice(file.name.lastIndexOf('.') + 1);
  return { type: typesByExtension[extension] ?? file.type, bytes: new Uint8Array(await file.arrayBuffer()) };
}
