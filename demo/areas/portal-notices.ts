/*
 * Keeps personal notices for each account and serves them next to announcements that are the same
 * for a whole audience. Notices sit in a map by audience and account; the first ones are read from
 * the text tables when the area opens, and other areas add more through `notify`. The routes list
 * them, count the unread and mark them as read. Announcements are built once, when the module
 * loads, and are not tracked as read.
 */
import { randomUUID } from 'node:crypto';
import type { WireOf } from '#api/json/index.ts';
import type { PortalAudience } from '#api/portal-api.ts';
import type { PortalAnnouncementModel, PortalNotificationModel } from '#api/portal-models.ts';
import type { Area } from '../area.ts';
import { Refusal, succeed } from '../envelope.ts';
import { pageOf } from '../page-of.ts';
import { accountIdOf, people } from '../people.ts';
import { rowsOf } from '../world/places.ts';
import { sessions } from './sessions.ts';
import { timetable } from './timetable.ts';

interface Notice {
  readonly id: string;
  readonly title: string;
  readonly content: string;
  readonly publishedAt: Date;
  /**
   * Missing as long as the notice is unread; the unread count depends on that.
   */
  readAt?: Date;
}

/**
 * The empty place skips the second person: the tables belong to the first and the third.
 */
const [customer, , technician] = people;

/** hours ago | read? | title | content */
const customerTable = `
2 | | 优惠券即将到期 | 你有 1 张优惠券将在 3 天后到期，下单时可直接抵扣，别忘了使用。
9 | | 预约提醒 | 你明天有一次上门服务。技师出发后会共享位置，你可以在订单里查看。
30 | 1 | 退款已到账 | 你的退款已原路退回，银行卡到账可能需要 1–3 个工作日。
74 | 1 | 账号在新设备登录 | 你的账号刚刚在一台新设备上登录。
如果不是你本人操作，请尽快修改密码。
200 | 1 | 欢迎来到澜栖汇 | 第一次预约前，建议先看看下单须知。有任何问题，客服都在。
`;
const technicianTable = `
1 | | 结算到账提醒 | 昨天完成的订单已进入结算，预计今天可在“资金流水”中查看。
20 | | 客户给了你五星好评 | 有客户评价了你的服务：“很准时，手法也好，下次还约。”
50 | 1 | 健康证即将到期 | 你的健康证将在 60 天后到期，请提前准备新的证件照片。
120 | 1 | 提现退回 | 一笔提现被银行退回，款项已回到你的余额，请确认银行卡状态后重新提现。
`;

/** days ago | pinned? | title | summary | content */
const announcements: Readonly<Record<PortalAudience, readonly WireOf<typeof PortalAnnouncementModel>[]>> = {
  customer: announcementsFrom(`
1 | 1 | 春节期间服务安排 | 除夕至初三部分技师休息，建议提前三天预约。 | 春节期间平台照常服务。除夕至初三，部分技师回家过年，可预约的时间会比平时少，建议提前三天下单。夜间出行费标准不变。
12 | | 新增“助眠放松”服务 | | 睡前一小时，技师上门，灯光调暗，节奏放慢。现在起可在服务列表中预约，首单可使用新人优惠券。
40 | | 隐私政策更新说明 | 我们更新了隐私政策中关于定位信息的说明。 | 本次更新说明了技师上门途中共享位置的范围和时长：仅在订单进行中共享，订单结束后立即停止。
`),
  worker: announcementsFrom(`
2 | 1 | 冬季上门安全提示 | 雨雪天气请提前出发，注意脚下。 | 近期有雨雪，请预留更多路上时间。如果预计迟到，请提前联系客户；遇到危险天气可以联系平台改约，不影响你的评分。
20 | | 提现手续费调整 | | 自本月起，提现手续费由 0.2% 下调至 0.1%。
`),
};

/** What the platform tells one person, and what it tells everybody. */
export const portalNotices = {
  name: 'portalNotices',
  open({ api, now: clock, use }) {
    const { accountOf } = use(sessions);
    const { now } = use(timetable);
    const notices = new Map<string, Notice[]>();
    // Stores the empty list at first use, so what a caller pushes into the result is kept.
    const noticesOf = (audience: string, accountId: string) => {
      const key = `${audience} ${accountId}`;
      const known = notices.get(key) ?? [];
      notices.set(key, known);
      return known;
    };
    const notify = (audience: PortalAudience, accountId: string, title: string, content: string) => {
      // `now` may lie in the past while earlier days are being written, so it is compared with the
      // real clock. A notice from 6 days back counts as read when it was published, one from 2
      // days back as unread.
      const publishedAt = now();
      // Whatever came days before the start has been read.
      const readAt = clock().getTime() - publishedAt.getTime() > 3 * 24 * 3_600_000 ? publishedAt : undefined;
      noticesOf(audience, accountId).push({ id: randomUUID(), title, content, publishedAt, readAt });
    };
    // Adds to the list directly instead of through `notify`, so the table's own mark decides what
    // is read: the customer's notice from 30 hours ago is read, though it is younger than three
    // days.
    const remember = (audience: PortalAudience, accountId: string, table: string) => {
      for (const [hoursAgo, isRead, title = '', content = ''] of noticeRowsOf(table)) {
        const publishedAt = new Date(clock().getTime() - Number(hoursAgo) * 3_600_000);
        const notice = { id: randomUUID(), title, content, publishedAt };
        noticesOf(audience, accountId).push(isRead ? { ...notice, readAt: publishedAt } : notice);
      }
    };
    remember('customer', accountIdOf(customer), customerTable);
    remember('worker', accountIdOf(technician), technicianTable);

    for (const audience of ['customer', 'worker'] as const) {
      api.get(`/${audience}/notifications`, (c) =>
        succeed(
          c,
          pageOf(
            c,
            noticesOf(audience, accountOf(c).id).sort(
              (one, other) => other.publishedAt.getTime() - one.publishedAt.getTime(),
            ),
            ({ publishedAt, readAt, ...notice }): WireOf<typeof PortalNotificationModel> => ({
              ...notice,
              publishedAt: publishedAt.toISOString(),
              readAt: readAt?.toISOString(),
            }),
          ),
        ),
      );
      api.get(`/${audience}/notifications/unread-count`, (c) => {
        const unread = noticesOf(audience, accountOf(c).id).filter(({ readAt }) => !readAt);
        return succeed(c, { count: unread.length });
      });
      api.post(`/${audience}/notifications/read-all`, (c) => {
        // `??=` keeps the time of the first reading; marking again changes nothing.
        for (const notice of noticesOf(audience, accountOf(c).id)) notice.readAt ??= now();
        return succeed(c, {});
      });
      api.post(`/${audience}/notifications/:noticeId/read`, (c) => {
        const notice = noticesOf(audience, accountOf(c).id).find(({ id }) => id === c.req.param('noticeId'));
        if (!notice) throw new Refusal(404, 'NOTIFICATION_NOT_FOUND', '通知不存在');
        notice.readAt ??= now();
        return succeed(c, {});
      });
      api.get(`/${audience}/announcements`, (c) => {
        // The result is dropped, since the list depends on the audience alone; the call counts for
        // what `accountOf` itself does with the request.
        accountOf(c);
        return succeed(
          c,
          pageOf(c, announcements[audience], (announcement) => announcement),
        );
      });
    }
    return {
      notify,
      actions: { notify },
    };
  },
} satisfies Area;

/** A notice may have several lines. */
function noticeRowsOf(table: string) {
  const rows: string[][] = [];
  for (const row of rowsOf(table)) {
    const last = rows.at(-1);
    // A row with a single cell continues the content of the row before, as in the customer's
    // notice from 74 hours ago, whose second line has no bars. It is joined with a line break;
    // such a row at the very start stands for itself.
    if (row.length > 1 || !last) rows.push(row);
    else last.push(`${last.pop()}\n${row[0]}`);
  }
  return rows;
}

/**
 * Called further up while the module loads, which works because function declarations are hoisted.
 */
function announcementsFrom(table: string): readonly WireOf<typeof PortalAnnouncementModel>[] {
  // The index keeps ids apart even if two titles are the same. An empty summary becomes undefined,
  // and any text in the second column pins the announcement.
  return rowsOf(table).map(([daysAgo, pinned, title = '', summary, content = ''], index) => ({
    id: `announcement-${title}-${index}`,
    title,
    summary: summary || undefined,
    content,
    pinned: Boolean(pinned),
    publishedAt: new Date(Date.now() - Number(daysAgo) * 86_400_000).toISOString(),
  }));
}
