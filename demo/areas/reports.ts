import { randomUUID } from 'node:crypto';
import type { WireOf } from '#api/json/index.ts';
import type { PortalReportModel } from '#api/portal-models.ts';
import type { Area } from '../area.ts';
import { succeed } from '../envelope.ts';
import { sessions } from './sessions.ts';
import { timetable } from './timetable.ts';

/** What people report to the platform about others. */
export const reports = {
  name: 'reports',
  open({ api, use }) {
    const { accountOf } = use(sessions);
    const { now } = use(timetable);
    api.post('/:audience{customer|worker}/reports', async (c) => {
      accountOf(c);
      const { targetType, targetId, category, description } = await c.req.parseBody<Record<string, string>>();
      return succeed(c, {
        id: randomUUID(),
        targetType: targetType ?? '',
        targetId,
        category: category ?? '',
        description: description ?? '',
        status: 'PENDING',
        createdAt: now().toISOString(),
      } satisfies WireOf<typeof PortalReportModel>);
    });
    return {};
  },
} satisfies Area;
