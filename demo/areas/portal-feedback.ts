/*
 * Takes in feedback and reports from customers and technicians, and plays the staff that deals
 * with them. Both kinds are tickets in one array, newest first, told apart by `kind`, and each
 * person sees their own through the routes. After a ticket is opened, `attend` schedules the
 * staff's reaction, which changes the ticket and sends a notice through `portalNotices`. Feedback
 * becomes a conversation that can be closed, while a report gets a decision. A few tickets from
 * earlier days are written when the area opens.
 */
import { randomUUID } from 'node:crypto';
import type { Context } from 'hono';
import type { WireOf } from '#api/json/index.ts';
import type { PortalAudience } from '#api/portal-api.ts';
import type { PortalFeedbackModel, PortalReportModel } from '#api/portal-models.ts';
import type { Area } from '../area.ts';
import { Refusal, succeed } from '../envelope.ts';
import type { Order, Photo } from '../orders/order.ts';
import { pageOf } from '../page-of.ts';
import { accountIdOf, people } from '../people.ts';
import { photosOf } from '../photos.ts';
import { portalNotices } from './portal-notices.ts';
import { sessions } from './sessions.ts';
import { timetable } from './timetable.ts';

interface Message {
  readonly id: string;
  readonly senderType: 'ADMIN' | 'USER';
  /**
   * Set for the staff only; messages of the user go without a name.
   */
  readonly senderName?: string;
  readonly content: string;
  readonly createdAt: Date;
}

/** What somebody wrote to the platform, or whom they reported. */
interface Ticket {
  readonly id: string;
  readonly kind: 'feedback' | 'reports';
  readonly audience: PortalAudience;
  readonly accountId: string;
  readonly category: string;
  readonly content: string;
  readonly photos: readonly Photo[];
  readonly createdAt: Date;
  /**
   * Replies only. The text that opened the ticket stays in `content` and is put in front when the
   * feedback is described.
   */
  readonly messages: Message[];
  readonly targetType?: string;
  readonly targetId?: string;
  /** A dispute about the money of an order. */
  readonly order?: Order;
  /**
   * The two kinds go through different statuses: feedback starts as OPEN, a report as SUBMITTED.
   */
  status: string;
  resolution?: string;
}

const second = 1000;
const staff = '客服小栖';

/**
 * Used for the subject line. A category without a label, such as APPEAL, leaves the subject as the
 * bare content.
 */
const categoryLabels: Readonly<Record<string, string>> = {
  BUG: '功能异常',
  SUGGESTION: '产品建议',
  COMPLAINT: '投诉反馈',
  OTHER: '其他反馈',
};

/** What the staff says first, by the category. */
const answers: Readonly<Record<string, string>> = {
  BUG: '谢谢你告诉我们，技术同事已经开始排查。方便的话，请补充一下手机型号和出现的时间。',
  SUGGESTION: '这个建议很好，我们已转给产品同事，后续有进展会在这里告诉你。',
  COMPLAINT: '非常抱歉给你带来不好的体验。我们正在核实当时的情况，会尽快给你答复。',
  APPEAL: '你的申诉已收到，我们正在核对订单和沟通记录，预计 24 小时内给出结论。',
  OTHER: '你好，我们已经看到你的留言，还有什么可以帮你的吗？',
};

/**
 * Maps the filter of the list routes to statuses. Both kinds share the groups, so PROCESSING
 * covers new and running tickets of either.
 */
const statusGroups: Readonly<Record<string, readonly string[]>> = {
  PROCESSING: ['OPEN', 'IN_PROGRESS', 'SUBMITTED', 'INVESTIGATING'],
  REPLIED: ['WAITING_USER', 'RESOLVED'],
  HANDLED: ['ACTIONED', 'REJECTED'],
  CLOSED: ['CLOSED'],
};

/** What people write to the platform, and what its staff makes of it. */
export const portalFeedback = {
  name: 'portalFeedback',
  // Two clocks are in use: `now` from the timetable dates what is written, while `clock` is the
  // base from which the earlier days are counted back.
  open({ api, now: clock, use }) {
    const { accountOf } = use(sessions);
    const { now, byItself, remember } = use(timetable);
    const { notify } = use(portalNotices);
    const tickets: Ticket[] = [];

    type NewTicket = Omit<Ticket, 'id' | 'createdAt' | 'messages' | 'status' | 'photos'> & {
      readonly photos?: readonly Photo[];
    };
    const open = (ticket: NewTicket): Ticket => {
      const status = ticket.kind === 'feedback' ? 'OPEN' : 'SUBMITTED';
      // Photos default to none but can be given by the ticket; id, time, messages and status come
      // after the spread, so a caller cannot set them.
      const opened = { photos: [], ...ticket, id: randomUUID(), createdAt: now(), messages: [], status };
      // Newest goes first. The lists and `newest` rely on this, as nothing sorts the tickets by
      // date.
      tickets.unshift(opened);
      return opened;
    };
    const say = (ticket: Ticket, senderType: Message['senderType'], content: string) => {
      const senderName = senderType === 'ADMIN' ? staff : undefined;
      ticket.messages.push({ id: randomUUID(), senderType, senderName, content, createdAt: now() });
      // The status tells whose turn it is: a word from the staff waits for the user, a word from
      // the user puts the ticket back in progress.
      ticket.status = senderType === 'ADMIN' ? 'WAITING_USER' : 'IN_PROGRESS';
    };
    // Without a text, the category picks the reply, and a category that is not in the table gets
    // the one for OTHER.
    const answer = (ticket: Ticket, content = answers[ticket.category] ?? answers.OTHER ?? '') => {
      say(ticket, 'ADMIN', content);
      notify(ticket.audience, ticket.accountId, '你的反馈有新回复', content);
    };
    const close = (ticket: Ticket, resolution: string) => {
      // Closing adds no message to the conversation; the outcome is in `resolution`. From then on
      // the message route refuses replies.
      ticket.status = 'CLOSED';
      ticket.resolution = resolution;
      notify(ticket.audience, ticket.accountId, '你的反馈已处理完毕', resolution);
    };
    const decide = (ticket: Ticket, status: 'ACTIONED' | 'REJECTED', resolution: string) => {
      ticket.status = status;
      ticket.resolution = resolution;
      notify(ticket.audience, ticket.accountId, '你的举报有处理结果', resolution);
    };
    /** The staff looks into it within seconds. */
    const attend = (ticket: Ticket) => {
      if (ticket.kind === 'feedback') {
        // The answer is picked by category when the time comes, as no text is passed.
        byItself(8 * second, () => answer(ticket));
        return;
      }
      // Both delays count from the moment of reporting, so the report is under investigation from
      // second 6 and decided at second 25, 19 seconds later.
      byItself(6 * second, () => {
        ticket.status = 'INVESTIGATING';
      });
      byItself(25 * second, () =>
        decide(ticket, 'ACTIONED', '经核实，我们已对相关账号作出处理。感谢你的反馈，一起维护良好的环境。'),
      );
    };
    // Only opens the ticket; the staff reacts once the caller passes it to `attend`. The attached
    // order later supplies the order number, the reason and the masked phone number.
    const appeal = (order: Order, content: string) =>
      open({
        kind: 'feedback',
        audience: 'customer',
        accountId: order.customer.id,
        category: 'APPEAL',
        content,
        order,
      });

    // The bytes stay out of the description and are fetched by their own route. The sort order is
    // the position among the photos, from 0.
    const attachmentsOf = ({ photos }: Ticket) =>
      photos.map(({ id, type, bytes }, sortOrder) => ({
        id,
        mimeType: type,
        fileSizeBytes: bytes.length,
        sortOrder,
      }));
    const describeFeedback = (ticket: Ticket): WireOf<typeof PortalFeedbackModel> => {
      const { category, content, order, messages, createdAt } = ticket;
      const label = categoryLabels[category];
      // The opening text is shown as the first message of the conversation. Its id is derived from
      // the ticket, so it stays the same each time the ticket is described.
      const own: Message = { id: `${ticket.id}-0`, senderType: 'USER', content, createdAt };
      // Without replies, the last message dates from the ticket's creation. The fields about an
      // order are undefined unless the ticket is an appeal with one.
      return {
        id: ticket.id,
        category,
        subject: label ? `${label}：${content}` : content,
        status: ticket.status,
        createdAt: createdAt.toISOString(),
        lastMessageAt: (messages.at(-1)?.createdAt ?? createdAt).toISOString(),
        orderId: order?.id,
        orderNo: order?.orderNo,
        appealReason: order && 'REFUND',
        resolution: ticket.resolution,
        contactMasked: order?.address.contactPhoneMasked,
        attachments: attachmentsOf(ticket),
        messages: [own, ...messages].map((message) => ({
          ...message,
          createdAt: message.createdAt.toISOString(),
        })),
      };
    };
    // A report has no conversation to show: its content goes out as `description`, and a missing
    // target type becomes OTHER.
    const describeReport = (ticket: Ticket): WireOf<typeof PortalReportModel> => ({
      id: ticket.id,
      targetType: ticket.targetType ?? 'OTHER',
      targetId: ticket.targetId,
      category: ticket.category,
      description: ticket.content,
      status: ticket.status,
      resolution: ticket.resolution,
      attachments: attachmentsOf(ticket),
      createdAt: ticket.createdAt.toISOString(),
    });

    for (const audience of ['customer', 'worker'] as const) {
      // The audience counts as well as the account, so tickets written on one side do not show up
      // on the other.
      const mine = (c: Context, kind: Ticket['kind']) => {
        const { id } = accountOf(c);
        return tickets.filter(
          (ticket) => ticket.kind === kind && ticket.audience === audience && ticket.accountId === id,
        );
      };
      const one = (c: Context, kind: Ticket['kind']) => {
        // Looks through the person's own tickets of that kind, so a foreign id and an unknown one
        // end in the same 404.
        const ticket = mine(c, kind).find(({ id }) => id === c.req.param('ticketId'));
        if (!ticket) throw new Refusal(404, 'TICKET_NOT_FOUND', '记录不存在');
        return ticket;
      };
      for (const kind of ['feedback', 'reports'] as const) {
        const describe = kind === 'feedback' ? describeFeedback : describeReport;
        api.get(`/${audience}/${kind}`, (c) => {
          const group = statusGroups[c.req.query('statusGroup') ?? ''];
          // With a missing or unknown group there is no list to look in, and `?? true` keeps all
          // tickets. REPLIED, for example, keeps WAITING_USER and RESOLVED.
          const wanted = mine(c, kind).filter(({ status }) => group?.includes(status) ?? true);
          // The type arguments are given because `describe` is one of two functions with different
          // results.
          return succeed(c, pageOf<Ticket, unknown>(c, wanted, describe));
        });
        api.post(`/${audience}/${kind}`, async (c) => {
          // The body is a form, as it may carry photos. The text may come as `content` or as
          // `description`; either ends up as the ticket's content.
          const {
            category = '',
            content,
            description,
            targetType,
            targetId,
          } = await c.req.parseBody<Record<string, string>>();
          // The photos are read before `open` runs, so a ticket is not listed until it is
          // complete.
          const ticket = open({
            kind,
            audience,
            accountId: accountOf(c).id,
            category,
            content: content ?? description ?? '',
            photos: await photosOf(c),
            targetType,
            targetId,
          });
          // Only sets timers, so the response still shows the ticket in its first status.
          attend(ticket);
          return succeed(c, describe(ticket));
        });
        api.get(`/${audience}/${kind}/:ticketId/attachments/:photoId/content`, (c) => {
          const photo = one(c, kind).photos.find(({ id }) => id === c.req.param('photoId'));
          if (!photo) throw new Refusal(404, 'ATTACHMENT_NOT_FOUND', '图片不存在');
          return c.body(photo.bytes, 200, { 'Content-Type': photo.type });
        });
      }
      api.get(`/${audience}/feedback/:ticketId`, (c) => succeed(c, describeFeedback(one(c, 'feedback'))));
      api.post(`/${audience}/feedback/:ticketId/messages`, async (c) => {
        const ticket = one(c, 'feedback');
        // Checked before anything is said, since `say` would put the ticket back in progress.
        if (ticket.status === 'CLOSED')
          throw new Refusal(409, 'FEEDBACK_CLOSED', '该反馈已关闭，无法继续回复');
        say(ticket, 'USER', (await c.req.json()).content);
        // Given a text of its own, so that the opening reply for the category is not repeated.
        byItself(7 * second, () => answer(ticket, '收到，已一并转给处理的同事，有结论会第一时间告诉你。'));
        return succeed(c, describeFeedback(ticket));
      });
    }

    // What the first customer has written so far.
    const accountId = accountIdOf(people[0]);
    // Counts whole days back from the clock: 6 days are 6 × 24 × 3600 × 1000 = 518,400,000
    // milliseconds.
    const earlier = (daysAgo: number, play: () => void) =>
      remember(new Date(clock().getTime() - daysAgo * 24 * 3600 * second), play);
    const write = (kind: Ticket['kind'], category: string, content: string) =>
      open({ kind, audience: 'customer', accountId, category, content });
    // The examples go from the oldest to the newest, which suits `open`, as it puts each ticket in
    // front. They skip `attend`, so no timers run for them.
    earlier(34, () =>
      close(
        write('feedback', 'SUGGESTION', '希望可以收藏地址备注，每次都要重新写门铃怎么按。'),
        '“地址备注”已经上线，可在编辑地址时填写。',
      ),
    );
    earlier(20, () =>
      decide(
        write('reports', '广告诈骗', '对方在聊天里让我加微信转账，说可以便宜一半。'),
        'ACTIONED',
        '经核实，该账号引导私下交易，已限制其使用聊天功能。',
      ),
    );
    earlier(6, () => answer(write('feedback', 'BUG', '昨晚付款后一直停在“支付确认中”，重新打开才好。')));
    // Set directly, without a notice, and with no decision scheduled: this report stays under
    // investigation until `decide` is called.
    earlier(1, () => {
      write('reports', '服务问题', '技师到达后一直在打电话，服务时间不足。').status = 'INVESTIGATING';
    });

    const newest = (kind: Ticket['kind'], id: string) => {
      // The first match is the newest because of the order of the array. Having none is an error
      // of the caller.
      const ticket = tickets.find((candidate) => candidate.kind === kind && candidate.accountId === id);
      if (!ticket) throw new Error(`${id} has no ${kind}`);
      return ticket;
    };
    return {
      appeal,
      attend,
      actions: {
        /** The staff answers the newest feedback of an account. */
        answer: (id: string, content?: string) => answer(newest('feedback', id), content),
        close: (id: string, resolution: string) => close(newest('feedback', id), resolution),
        /** The platform decides about the newest report of an account. */
        decide: (id: string, status: 'ACTIONED' | 'REJECTED', resolution: string) =>
          decide(newest('reports', id), status, resolution),
        /** What was said since a feedback was sent. */
        messagesOf: (ticketId: string) => tickets.find(({ id }) => id === ticketId)?.messages ?? [],
        // Gives the reports as the routes describe them, newest first, whichever side they were
        // written on.
        reportsOf: (id: string) =>
          tickets.filter(({ kind, accountId }) => kind === 'reports' && accountId === id).map(describeReport),
      },
    };
  },
} satisfies Area;
