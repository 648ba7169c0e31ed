/*
 * Serves one set of switches to the app, all of them on at the start and kept in memory. A read
 * lists each device group with the same flags object, and the switch action changes that object
 * and announces it over the realtime channel.
 */
import type { ClientFeature, ClientFeatureSettingsModel } from '#api/client-feature-settings-models.ts';
import type { WireOf } from '#api/json/index.ts';
import { clientDeviceGroups } from '#core/config/client-device-group.ts';
import type { Area } from '../area.ts';
import { succeed } from '../envelope.ts';
import { realtime } from './realtime.ts';

/** What can be switched off in the app, the same for every kind of device. */
export const clientFeatures = {
  name: 'clientFeatures',
  open({ api, use }) {
    const { conversations } = use(realtime);
    const flags = {
      consultationEnabled: true,
      postsEnabled: true,
      invitationEnabled: true,
      reviewsEnabled: true,
      workerRecruitmentEnabled: true,
    };

    api.get('/public/client-feature-settings', (c) =>
      succeed(c, {
        groups: Object.fromEntries(clientDeviceGroups.map((group) => [group, flags])),
      } satisfies WireOf<typeof ClientFeatureSettingsModel>),
    );

    return {
      actions: {
        /** Every open app is notified. */
        switch: (feature: ClientFeature, enabled: boolean) => {
          // Changed before the event goes out, so an app that asks again at once gets the new
          // value.
          flags[`${feature}Enabled`] = enabled;
          conversations.emit('platform.settings.changed', { scope: 'CLIENT_FEATURES' });
        },
      },
    };
  },
} satisfies Area;
