/*
 * Steps in which a customer sends feedback, replies to it, reports someone and reads notices, each
 * with a count of its effect. Their order matters: the reply goes to the first feedback in the
 * list, which the step before it has just added. Some counts come from refreshed providers, others
 * straight from the demo backend.
 */
import { portalFeedback } from '#demo/areas/portal-feedback.ts';
import { accountIdOf, people } from '#demo/people.ts';
import {
  createFeedback,
  createReport,
  feedbackListProvider,
  replyToFeedback,
} from '#features/portal/application/feedback.ts';
import {
  markAllNoticesRead,
  markNoticeRead,
  noticesProvider,
  unreadNoticesProvider,
} from '#features/portal/application/notices.ts';
import type { Providers } from '#runtime/providers/index.ts';
import type { Step } from './step.ts';

const customer = accountIdOf(people[0]);
/**
 * Counts on the list starting with the newest item. An empty list gives an empty id.
 */
const newestFeedback = async (app: Providers) =>
  (await app.refresh(feedbackListProvider(undefined))).items[0]?.id ?? '';

const couponNotice = async (app: Providers) =>
  (await app.refresh(noticesProvider('customer'))).items.find(({ title }) => title === '优惠券即将到期');

/** What a customer writes to the platform, and reads of it. */
export const portalSteps: readonly Step[] = [
  {
    command: createFeedback,
    request: 'POST /customer/feedback',
    run: (app) =>
      createFeedback(app, {
        category: 'BUG',
        content: '地图打开是空白的',
        filePaths: [],
      }),
    // Compares only the end of the subject, so text in front of the content does not matter.
    times: async (app) =>
      (await app.refresh(feedbackListProvider(undefined))).items.filter(({ subject }) =>
        subject.endsWith('地图打开是空白的'),
      ).length,
  },
  {
    command: replyToFeedback,
    request: 'POST /customer/feedback/*/messages',
    run: async (app) => replyToFeedback(app, { id: await newestFeedback(app), content: '昨天晚上开始的' }),
    // Counts the whole conversation, not just this reply, so a reply that arrived twice shows as
    // one message more.
    times: async (app, { demo }) =>
      demo.use(portalFeedback).actions.messagesOf(await newestFeedback(app)).length,
  },
  {
    command: createReport,
    request: 'POST /customer/reports',
    run: (app) =>
      createReport(app, {
        audience: 'customer',
        targetType: 'OTHER',
        category: '其他',
        description: '有人冒充平台客服打电话',
        filePaths: [],
      }),
    times: (_, { demo }) =>
      demo
        .use(portalFeedback)
        .actions.reportsOf(customer)
        .filter(({ description }) => description === '有人冒充平台客服打电话').length,
  },
  {
    command: markNoticeRead,
    request: 'POST /customer/notifications/*/read',
    mayRepeat: true,
    run: async (app) =>
      markNoticeRead(app, { audience: 'customer', id: (await couponNotice(app))?.id ?? '' }),
    // Gives 1 once the notice has a read time, however often it is marked. A missing notice gives
    // 0.
    times: async (app) => Number((await couponNotice(app))?.readAt !== undefined),
  },
  {
    command: markAllNoticesRead,
    request: 'POST /customer/notifications/read-all',
    mayRepeat: true,
    run: (app) => markAllNoticesRead(app, 'customer'),
    times: async (app) => Number((await app.refresh(unreadNoticesProvider('customer'))) === 0),
  },
];
