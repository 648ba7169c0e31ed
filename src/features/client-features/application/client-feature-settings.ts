import {
  type ClientFeatureSettingsChange,
  type ClientFeatureSettingsModel,
  concernsClient,
} from '#api/client-feature-settings-models.ts';
import { clientDeviceGroupProvider } from '#core/config/client-device-group.ts';
import { installedAppVersionProvider } from '#core/config/installed-app-version.ts';
import { lifecycle } from '#runtime/lifecycle.ts';
import { AsyncNotifier, notifier, port, provider, type Ref } from '#runtime/providers/index.ts';

export interface ClientFeatureSettingsRepository {
  fetchSettings(): Promise<ClientFeatureSettingsModel>;
}

export const clientFeatureSettingsRepositoryProvider = port<ClientFeatureSettingsRepository>(
  'ClientFeatureSettingsRepository',
);

/** Calls the listener whenever switches may have changed, until the returned function is called. */
type ClientFeatureSettingsChanges = (listener: (change: ClientFeatureSettingsChange) => void) => () => void;

export const clientFeatureConfigurationChangesProvider = provider<ClientFeatureSettingsChanges>(
  'clientFeatureConfigurationChanges',
  () => () => () => {},
);

/**
 * The backend's feature flags, reloaded when the person returns to the app and a moment after the backend has announced
 * a change. After a failed load the old ones still apply.
 */
export class ClientFeatureSettingsController extends AsyncNotifier<ClientFeatureSettingsModel> {
  override async build() {
    const { ref } = this;
    let announced: ReturnType<typeof setTimeout> | undefined;
    const receive = async (change: ClientFeatureSettingsChange) => {
      if (await isForThisClient(ref, change)) {
        announced ??= setTimeout(() => ref.invalidateSelf(), delayAfterChangeMs());
      }
    };
    ref.onDispose(() => clearTimeout(announced));
    ref.onDispose(ref.read(clientFeatureConfigurationChangesProvider)(receive));
    ref.onDispose(lifecycle.listen((state) => state === 'resumed' && ref.invalidateSelf()));

    const settings = await ref.read(clientFeatureSettingsRepositoryProvider).fetchSettings();
    // What was loaded while a change was announced may be old: the next load replaces it. But the tabs wait for the first
    // switches, and every start announces a change once it is connected.
    if (announced !== undefined && this.state.hasValue) await forever;
    return settings;
  }
}

export const clientFeatureSettingsProvider = notifier(
  'clientFeatureSettings',
  () => new ClientFeatureSettingsController(),
  { keep: true },
);

/** With jitter: all clients are notified at the same moment, and mustn't all send their requests at once. */
const delayAfterChangeMs = () => 500 + Math.floor(Math.random() * 2_501);

const forever = new Promise<never>(() => {});

async function isForThisClient(ref: Ref, change: ClientFeatureSettingsChange) {
  const version = await ref.outcome(installedAppVersionProvider);
  return concernsClient(change, { ...version, deviceGroup: await ref.outcome(clientDeviceGroupProvider) });
}
