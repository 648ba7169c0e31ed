import { type AppPermissions, appPermissionsProvider } from '#core/permissions/app-permissions.ts';
import { type SecureStorage, secureStorage } from '#platform/secure-storage/index.ts';
import { SingleFlight } from '#runtime/async/single-flight.ts';
import { provider } from '#runtime/providers/index.ts';

const requestedKey = 'home_location_permission_requested_v1';

/** The one question for the location that the app asks by itself, on the first visit to the home page. */
export class HomeInitialLocationPermission {
  /** Nothing is left to ask in this run. */
  handled = false;
  readonly #permissions: AppPermissions;
  readonly #storage: SecureStorage;
  readonly #request = new SingleFlight<boolean>();

  constructor(permissions: AppPermissions, storage: SecureStorage) {
    this.#permissions = permissions;
    this.#storage = storage;
  }

  /** True only if the person was asked now and agreed. `canPrompt` has the last word before the question. */
  requestOnce(canPrompt: () => boolean): Promise<boolean> {
    return this.#request.run(async () => {
      if (!(await this.#isUndecided())) {
        this.handled = true;
        return false;
      }
      if (!canPrompt()) return false;
      const status = await this.#permissions.request(
        'location',
        '位置',
        '用于展示附近技师及距离。拒绝后仍可手动选择服务地址。',
      );
      await this.#storage.write(requestedKey, 'true');
      this.handled = true;
      return status === 'granted';
    });
  }

  async #isUndecided() {
    return (
      (await this.#permissions.status('location')) === 'askable' &&
      (await this.#storage.read(requestedKey)) !== 'true' &&
      !(await this.#permissions.isExplanationAdvised('location'))
    );
  }
}

export const homeInitialLocationPermissionProvider = provider(
  'homeInitialLocationPermission',
  (ref) => new HomeInitialLocationPermission(ref.read(appPermissionsProvider), secureStorage),
  { keep: true },
);
