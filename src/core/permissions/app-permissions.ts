import { StateError } from '#core/errors/state-error.ts';
import { type Host, host, type Permission } from '#platform/host/index.ts';
import { port, provider } from '#runtime/providers/index.ts';
import {
  type PermissionQuestion,
  PermissionRequestCoordinator,
  type PermissionStatus,
} from './permission-request-coordinator.ts';

export type { PermissionQuestion, PermissionStatus };

/** What some phone makers require next to the system's question. */
interface PermissionDialogs {
  /** Asks whether the system may ask at all. */
  explain(question: PermissionQuestion): Promise<boolean>;
  /** Shows the purpose for as long as `request` runs. */
  showPurposeDuring<T>(question: PermissionQuestion, request: () => Promise<T>): Promise<T>;
}

export const permissionDialogsProvider = port<PermissionDialogs>('PermissionDialogs');

const makersThatExplain = ['huawei'];
const makersThatShowThePurpose = ['xiaomi', 'redmi', 'poco'];

/**
 * The only way to ask for a permission. Nobody is asked when the answer is already settled.
 *
 * ```ts
 * if (await container.read(appPermissionsProvider).camera('用于拍摄头像。')) openCamera();
 * ```
 */
export class AppPermissions {
  readonly #host: Host;
  readonly #dialogs: () => PermissionDialogs;
  readonly #coordinator: PermissionRequestCoordinator;

  constructor(host: Host, dialogs: () => PermissionDialogs) {
    this.#host = host;
    this.#dialogs = dialogs;
    this.#coordinator = new PermissionRequestCoordinator({
      readStatus: (permission) => this.status(permission),
      ask: (question) => this.#present(question),
    });
  }

  /** The current state, without asking. */
  status(permission: Permission): Promise<PermissionStatus> {
    return this.#host.invoke('cn.kestrafe.customer/platform', 'getPermission', { permission });
  }

  /** Whether the person has refused before and should see a reason before the next question. */
  isExplanationAdvised(permission: Permission): Promise<boolean> {
    return this.#host.invoke('cn.kestrafe.customer/platform', 'isPermissionExplanationAdvised', {
      permission,
    });
  }

  request(permission: Permission, displayName: string, purpose: string): Promise<PermissionStatus> {
    return this.#coordinator.request({ permission, displayName, purpose });
  }

  async camera(purpose: string): Promise<boolean> {
    return (await this.request('camera', '相机', purpose)) === 'granted';
  }

  async microphone(purpose: string): Promise<boolean> {
    return (await this.request('microphone', '麦克风', purpose)) === 'granted';
  }

  notifications(): Promise<PermissionStatus> {
    return this.request(
      'notifications',
      '通知',
      '用于接收订单进度、服务提醒和平台通知。暂不开启也可以在 App 内查看相关信息。',
    );
  }

  /** Where the system lets the person decide which notifications come, and how. */
  async openNotificationSettings(): Promise<void> {
    const settings = { page: 'notifications' } as const;
    if (await this.#host.invoke('cn.kestrafe.customer/platform', 'openSettings', settings)) return;
    throw new StateError('无法打开系统设置，请稍后重试');
  }

  async #present(question: PermissionQuestion): Promise<PermissionStatus> {
    const { permission } = question;
    const askSystem = () => this.#askSystem(permission);
    const makers = await this.#readMakers();
    if (makers.some((maker) => makersThatExplain.includes(maker))) {
      return (await this.#dialogs().explain(question)) ? askSystem() : 'askable';
    }
    if (makers.some((maker) => makersThatShowThePurpose.includes(maker))) {
      return this.#dialogs().showPurposeDuring(question, askSystem);
    }
    return askSystem();
  }

  /** A question that got no answer may still have been answered by the person: the state tells. */
  #askSystem(permission: Permission): Promise<PermissionStatus> {
    return this.#host
      .invoke('cn.kestrafe.customer/platform', 'requestPermission', { permission })
      .catch(() => this.status(permission));
  }

  async #readMakers() {
    const device = await this.#host
      .invoke('cn.kestrafe.customer/app_config', 'getDeviceBrand')
      .catch(() => null);
    if (!device) throw new StateError('无法读取设备品牌，请稍后重试权限申请');
    return [device.manufacturer, device.brand].map((name) => name?.trim().toLowerCase() ?? '');
  }
}

export const appPermissionsProvider = provider(
  'appPermissions',
  (ref) => new AppPermissions(host, () => ref.read(permissionDialogsProvider)),
  { keep: true },
);
