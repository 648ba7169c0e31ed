import type { PushDevice } from '#api/push-devices-api.ts';
import type { Area } from '../area.ts';
import { succeed } from '../envelope.ts';
import { conversations } from './conversations.ts';
import { sessions } from './sessions.ts';

type RegisteredDevice = PushDevice & { readonly accountId: string };

/** Where an account's pushes would go, and the number on its launcher icon. */
export const push = {
  name: 'push',
  open({ api, use }) {
    const { accountOf } = use(sessions);
    const devices = new Map<string, RegisteredDevice>();
    const unreadCounts = new Map<string, number>();

    api.post('/account/push-devices', async (c) => {
      const { id } = accountOf(c);
      const device = (await c.req.json()) as PushDevice;
      // An installation belongs to whoever uses it now.
      devices.set(device.installationId, { ...device, accountId: id });
      return succeed(c, null);
    });

    api.post('/account/push-devices/deactivate', async (c) => {
      const { id } = accountOf(c);
      const { installationId } = await c.req.json();
      if (devices.get(installationId)?.accountId === id) devices.delete(installationId);
      return succeed(c, null);
    });

    api.post('/account/push-notifications/:id/opened', (c) => {
      accountOf(c);
      return succeed(c, null);
    });

    api.get('/account/conversations/unread-count', (c) => {
      const { id } = accountOf(c);
      return succeed(c, { unreadCount: unreadCounts.get(id) ?? use(conversations).unreadCount(id) });
    });

    return {
      actions: {
        devicesOf: (accountId: string) =>
          [...devices.values()].filter((device) => device.accountId === accountId),
        setUnreadCount: (accountId: string, count: number) => void unreadCounts.set(accountId, count),
      },
    };
  },
} satisfies Area;
