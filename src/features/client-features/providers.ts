import { type ClientFeature, isFeatureEnabled } from '#api/client-feature-settings-models.ts';
import { clientDeviceGroupProvider } from '#core/config/client-device-group.ts';
import { family, provider } from '#runtime/providers/index.ts';
import { clientFeatureSettingsProvider } from './application/client-feature-settings.ts';

export {
  clientFeatureConfigurationChangesProvider,
  clientFeatureSettingsProvider,
  clientFeatureSettingsRepositoryProvider,
} from './application/client-feature-settings.ts';

/** Whether the backend has switched a feature on for this kind of device; off until that is loaded. */
export const clientFeatureEnabledProvider = family((feature: ClientFeature) =>
  provider(
    'clientFeatureEnabled',
    (ref) => {
      const settings = ref.watch(clientFeatureSettingsProvider, ({ value }) => value);
      const deviceGroup = ref.watch(clientDeviceGroupProvider, ({ value }) => value);
      return settings !== undefined && isFeatureEnabled(settings, deviceGroup, feature);
    },
    // Otherwise a change of shells would look the device's group up again, and its tabs would appear late.
    { keep: true },
  ),
);

export const consultationEnabledProvider = clientFeatureEnabledProvider('consultation');
export const postsEnabledProvider = clientFeatureEnabledProvider('posts');
export const invitationEnabledProvider = clientFeatureEnabledProvider('invitation');
export const reviewsEnabledProvider = clientFeatureEnabledProvider('reviews');
