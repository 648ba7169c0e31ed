import { type ClientFeature, isFeatureEnabled } from '#api/client-feature-settings-models.ts';
import { clientDeviceGroupProvider } from '#core/config/client-device-group-provider.ts';
import { family, provider } from '#runtime/providers/index.ts';
import { clientFeatureSettingsProvider } from './application/client-feature-settings.ts';

export {
  clientFeatureConfigurationChangesProvider,
  clientFeatureSettingsProvider,
  clientFeatureSettingsRepositoryProvider,
} from './application/client-feature-settings.ts';

/** Whether the backend has switched a feature on for this kind of device. Off until it says so. */
export const clientFeatureEnabledProvider = family((feature: ClientFeature) =>
  provider(
    'clientFeatureEnabled',
    (ref) => {
      const settings = ref.watch(clientFeatureSettingsProvider, ({ value }) => value);
      const deviceGroup = ref.watch(clientDeviceGroupProvider, ({ value }) => value);
      return settings !== undefined && isFeatureEnabled(settings, deviceGroup, feature);
    },
    // From one shell to the other, the device's group would be looked up again and the tabs come in late.
    { keep: true },
  ),
);

export const consultationEnabledProvider = clientFeatureEnabledProvider('consultation');
export const postsEnabledProvider = clientFeatureEnabledProvider('posts');
export const invitationEnabledProvider = clientFeatureEnabledProvider('invitation');
export const reviewsEnabledProvider = clientFeatureEnabledProvider('reviews');
