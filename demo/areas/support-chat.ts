/*
 * Holds one chat per account in memory, together with the files sent in it. Customer messages of
 * each kind, whether text, place, order or media, go through receive, which drops repeats, stores
 * the post and calls the listeners. Messages of the staff go through answer, which calls no
 * listener, so an answer can't set off another. The app learns of news by asking for the posts
 * after the last sequence it knows.
 */
import { randomUUID } from 'node:crypto';
import type { Context } from 'hono';
import type { JsonObject, WireOf } from '#api/json/index.ts';
import type { SupportConversation, SupportMessage, SupportMessagePage } from '#api/support-chat-models.ts';
import type { Area } from '../area.ts';
import { Refusal, succeed } from '../envelope.ts';
import { imageSizeOf } from '../image-size.ts';
import type { Order } from '../orders/order.ts';
import { pageOf } from '../page-of.ts';
import { fileOf, type MessageFile, orderCard } from './conversations.ts';
import { orders } from './orders.ts';
import { sessions } from './sessions.ts';
import { timetable } from './timetable.ts';
import { uploadedBytes, uploads } from './uploads.ts';

export type SupportPost = WireOf<typeof SupportMessage>;
type Place = NonNullable<WireOf<typeof SupportConversation>['location']>;

/** What somebody asks the staff of the platform, and what they answer. */
export interface SupportTalk {
  readonly id: string;
  readonly accountId: string;
  /**
   * In order of sequence, and without gaps: the post at index 0 has sequence 1. Paging, unread
   * counts and the latest sequence build on that, so posts may only be added at the end.
   */
  readonly posts: SupportPost[];
  /** The last one that the customer has read. */
  readThrough: number;
  /** Who of the staff takes care of it. */
  admin?: string;
  /**
   * The place last shared, carrying the id of the message that brought it.
   */
  location?: Place;
}

/**
 * What a sender decides about a message. Id, sequence and time are added when it is stored.
 */
interface NewPost {
  readonly type: string;
  readonly content: string;
  readonly payload?: JsonObject;
}

interface PostFiles {
  readonly file: MessageFile;
  readonly thumbnail?: MessageFile;
}

const pageSize = 50;

/** Each account's chat with the platform. Nothing tells the app of news: it asks. */
export const supportChat = {
  name: 'supportChat',
  open({ api, use }) {
    const { accountOf } = use(sessions);
    const { now } = use(timetable);
    const { all: allOrders } = use(orders);
    const talks = new Map<string, SupportTalk>();
    // By message id. Only messages that came with a file have an entry.
    const files = new Map<string, PostFiles>();
    const listeners: ((talk: SupportTalk, post: SupportPost) => void)[] = [];

    // Creates the chat on first use and returns the same object from then on, so callers may keep
    // it and change it.
    const talkOf = (accountId: string): SupportTalk => {
      const talk = talks.get(accountId) ?? { id: randomUUID(), accountId, posts: [], readThrough: 0 };
      talks.set(accountId, talk);
      return talk;
    };
    // Looks up the caller's own chat and compares its id with the path, so a foreign id and a
    // missing chat both end in the 404.
    const named = (c: Context) => {
      const talk = talks.get(accountOf(c).id);
      if (talk?.id !== c.req.param('id')) throw new Refusal(404, 'SUPPORT_CHAT_NOT_FOUND', '客服会话不存在');
      return talk as SupportTalk;
    };

    const add = (
      talk: SupportTalk,
      sender: Pick<SupportPost, 'senderType' | 'senderDisplayName' | 'clientMessageId'>,
      post: NewPost,
    ) => {
      // The sender's fields come after those of the post and win over them. The sequence is taken
      // before the push: with three posts stored, the new one is number 4.
      const added: SupportPost = {
        ...post,
        ...sender,
        id: randomUUID(),
        sequence: talk.posts.length + 1,
        createdAt: now().toISOString(),
      };
      talk.posts.push(added);
      return added;
    };
    // Plain text is short for a TEXT post. The name is the one in talk.admin at this moment, so
    // set that first.
    const answer = (talk: SupportTalk, post: string | NewPost) =>
      add(
        talk,
        { senderType: 'ADMIN', senderDisplayName: talk.admin },
        typeof post === 'string' ? { type: 'TEXT', content: post } : post,
      );

    // The customer's own messages don't count as unread, even beyond readThrough.
    const unreadOf = ({ posts, readThrough }: SupportTalk) =>
      posts.filter(({ senderType, sequence }) => senderType === 'ADMIN' && sequence > readThrough);
    // The chat is WAITING until somebody of the staff is entered in it. The number of posts serves
    // as the latest sequence, since sequences count from 1.
    const describe = (talk: SupportTalk) =>
      ({
        id: talk.id,
        status: talk.admin ? 'ACTIVE' : 'WAITING',
        latestSequence: talk.posts.length,
        customerReadSequence: talk.readThrough,
        unreadCount: unreadOf(talk).length,
        assignedAdminDisplayName: talk.admin,
        location: talk.location,
      }) satisfies WireOf<typeof SupportConversation> & { customerReadSequence: number };

    api.get('/customer/support-chat', (c) => {
      const talk = talks.get(accountOf(c).id);
      // Asking doesn't open a chat; null says that there is none yet, and the POST below creates
      // it.
      if (!talk) return succeed(c, null);
      // Messages marked as automatic don't make a preview. If nothing else was written, the
      // preview stays undefined.
      const last = talk.posts.filter(({ payload }) => !payload?.automatic).at(-1);
      const unreadPreview = last && { sequence: last.sequence, text: last.content };
      return succeed(c, { ...describe(talk), unreadPreview });
    });
    api.post('/customer/support-chat', (c) => succeed(c, describe(talkOf(accountOf(c).id))));
    // Covers both roles, the orders that an account booked and those that it carries out. The
    // filtered copy is sorted, not the shared list.
    api.get('/customer/support-chat/orders', (c) => {
      const { id } = accountOf(c);
      const mine = allOrders
        .filter(({ customer, technician }) => [customer.id, technician.accountId].includes(id))
        .sort((one, other) => other.createdAt.getTime() - one.createdAt.getTime());
      return succeed(
        c,
        pageOf(c, mine, (order) => supportOrder(order, id)),
      );
    });
    api.get('/customer/support-chat/:id/messages', (c) => {
      const talk = named(c);
      // Sequences start at 1 and indexes at 0, so cutting at the last known sequence begins with
      // the next post: after=3 starts at sequence 4. With 60 newer posts the answer holds 50 and
      // hasMore is true.
      const newer = talk.posts.slice(Number(c.req.query('after') ?? 0));
      return succeed(c, {
        conversation: describe(talk),
        items: newer.slice(0, pageSize),
        hasMore: newer.length > pageSize,
      } satisfies Omit<WireOf<typeof SupportMessagePage>, 'syncSequence'>);
    });
    api.post('/customer/support-chat/:id/read', async (c) => {
      const talk = named(c);
      const { sequence } = await c.req.json();
      // Moves forward only and not past the end. With 10 posts and 4 read, a late 2 leaves 4, and
      // 99 becomes 10.
      talk.readThrough = Math.max(talk.readThrough, Math.min(sequence, talk.posts.length));
      return succeed(c, {});
    });

    /** The same client message id is the same message, however often it is sent. */
    const receive = (talk: SupportTalk, clientMessageId: string, post: NewPost, held?: PostFiles) => {
      // A resend returns here, before the listeners, so it brings neither a second post nor a
      // second answer from the staff.
      const earlier = talk.posts.find((known) => known.clientMessageId === clientMessageId);
      if (earlier) return earlier;
      const added = add(talk, { senderType: 'CUSTOMER', clientMessageId }, post);
      if (held) files.set(added.id, held);
      for (const listener of listeners) listener(talk, added);
      return added;
    };
    api.post('/customer/support-chat/:id/messages', async (c) => {
      const { clientMessageId, content } = await c.req.json();
      return succeed(c, receive(named(c), clientMessageId, { type: 'TEXT', content }));
    });
    api.post('/customer/support-chat/:id/location', async (c) => {
      const talk = named(c);
      const { clientMessageId, ...place } = await c.req.json();
      const post = receive(talk, clientMessageId, { type: 'LOCATION', content: place.name, payload: place });
      // Stored after receive, because the place takes over the id of its message. Listeners have
      // run by then and still saw the former place.
      talk.location = { ...place, id: post.id };
      return succeed(c, post);
    });
    api.post('/customer/support-chat/:id/order', async (c) => {
      const talk = named(c);
      const { clientMessageId, orderId } = await c.req.json();
      const order = allOrders.find(({ id }) => id === orderId);
      if (!order) throw new Refusal(404, 'ORDER_NOT_FOUND', '订单不存在');
      // Built for the owner of the chat, so viewerRole says how the customer stands to the order.
      const payload = supportOrder(order, talk.accountId);
      return succeed(c, receive(talk, clientMessageId, { type: 'ORDER', content: '[订单]', payload }));
    });
    api.post('/customer/support-chat/:id/media', async (c) => {
      const talk = named(c);
      const { clientMessageId, mediaType, file, thumbnail, durationSeconds } = await c.req.parseBody();
      const held = { file: await fileOf(file), thumbnail: thumbnail ? await fileOf(thumbnail) : undefined };
      const length = durationSeconds ? Number(durationSeconds) : undefined;
      return succeed(
        c,
        receive(talk, String(clientMessageId), mediaPost(String(mediaType), held, length), held),
      );
    });
    // The second way for media: an upload that arrived by other means ends in the same receive,
    // always as a video.
    use(uploads).takeUploads('/customer/support-chat/:id/uploads', async (upload, c) => {
      const { thumbnail } = await c.req.parseBody();
      const held = {
        file: { type: upload.mimeType, bytes: uploadedBytes(upload) },
        thumbnail: thumbnail ? await fileOf(thumbnail) : undefined,
      };
      const post = mediaPost('VIDEO', held, upload.durationSeconds);
      return receive(named(c), upload.clientMessageId, post, held);
    });
    api.get('/customer/support-chat/:id/messages/:messageId/file', (c) => {
      named(c);
      const held = files.get(c.req.param('messageId'));
      // A message without a thumbnail gets the 404 when one is asked for, not the full file.
      const wanted = c.req.query('thumbnail') ? held?.thumbnail : held?.file;
      if (!wanted) throw new Refusal(404, 'FILE_NOT_FOUND', '文件已过期');
      return c.body(wanted.bytes, 200, { 'Content-Type': wanted.type });
    });

    return {
      answer,
      talkOf,
      // Only orders that the account booked, unlike the route above, which also lists those it
      // works on.
      ordersOf: (accountId: string) => allOrders.filter(({ customer }) => customer.id === accountId),
      /** Calls the listener with each message of a customer. */
      onPost: (listener: (typeof listeners)[number]) => void listeners.push(listener),
      actions: {
        /** Somebody of the staff writes. */
        answer: (accountId: string, post: string | NewPost, admin = '小栖') => {
          // The name is entered before the answer, which takes it from there; it also turns the
          // chat ACTIVE.
          const talk = talkOf(accountId);
          talk.admin = admin;
          return answer(talk, post).id;
        },
        // Opens the chat if there is none, and returns the live list, which grows with later
        // messages.
        postsOf: (accountId: string) => talkOf(accountId).posts,
        readThrough: (accountId: string) => talkOf(accountId).readThrough,
      },
    };
  },
} satisfies Area;

/**
 * Whoever isn't the customer of the order counts as its worker.
 */
export const supportOrder = (order: Order, viewerId: string) => ({
  ...orderCard(order),
  viewerRole: order.customer.id === viewerId ? 'CUSTOMER' : 'WORKER',
});

const mediaNames: Readonly<Record<string, string>> = { IMAGE: '[图片]', AUDIO: '[语音]', VIDEO: '[视频]' };

/**
 * Gives media a readable text, so that previews work without the file; an unknown type becomes
 * '[文件]'. The image size of a video is measured on its thumbnail, or on empty bytes if there is
 * none.
 */
const mediaPost = (type: string, { file, thumbnail }: PostFiles, durationSeconds?: number): NewPost => ({
  type,
  content: mediaNames[type] ?? '[文件]',
  payload: {
    mimeType: file.type,
    durationSeconds,
    hasThumbnail: thumbnail !== undefined,
    ...imageSizeOf((type === 'VIDEO' ? thumbnail : file)?.bytes ?? new Uint8Array()),
  },
});
