import type { AccountDevice } from '#api/account-devices-api.ts';
import type { Area } from '../area.ts';
import { succeed } from '../envelope.ts';
import { sessions } from './sessions.ts';

/** The installations that each account is used on. */
export const accountDevices = {
  name: 'accountDevices',
  open({ api, use }) {
    const { accountOf } = use(sessions);
    const devices = new Map<string, Map<string, AccountDevice>>();

    api.post('/account/devices', async (c) => {
      const { id } = accountOf(c);
      const device = (await c.req.json()) as AccountDevice;
      devices.set(id, new Map(devices.get(id)).set(device.installationId, device));
      return succeed(c, null);
    });

    return { actions: { devicesOf: (accountId: string) => [...(devices.get(accountId)?.values() ?? [])] } };
  },
} satisfies Area;
