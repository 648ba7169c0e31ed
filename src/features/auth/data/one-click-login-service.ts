import { ReadableError } from '#core/errors/readable-error.ts';
import {
  type Host,
  HostError,
  HostMethodMissing,
  host,
  type OneClickLoginFailure,
} from '#platform/host/index.ts';
import { provider } from '#runtime/providers/index.ts';

/** The carrier confirms the phone number of the SIM card in use. */
export interface OneClickLoginService {
  isAvailable(): Promise<boolean>;
  /** Shows the carrier's own screen; returns `undefined` when the person cancelled. */
  getLoginToken(): Promise<string | undefined>;
}

export class OneClickLoginException extends ReadableError {
  override readonly name = 'OneClickLoginException';
  readonly code?: string;

  constructor(message: string, code?: string) {
    super(message);
    this.code = code;
  }
}

/** In the carrier's screen, the person asked to use another phone number. */
export class OneClickLoginSwitchRequested extends Error {
  override readonly name = 'OneClickLoginSwitchRequested';
}

export const simUnavailableText = '请检查 SIM 卡和移动数据。\n如使用 VPN/代理，请关闭后重试。';
const timeoutText = '一键登录超时，请检查移动数据。\n如使用 VPN/代理，请关闭后重试。';
const configurationText = '当前版本的一键登录配置异常，请使用其他登录方式';

/** Numbers are the carrier's codes, names the host's own. */
const failureTexts: ReadonlyMap<string, string> = new Map<OneClickLoginFailure | `6000${number}`, string>([
  ['IN_PROGRESS', '本机号码认证正在进行，请稍候'],
  ['TIMEOUT', timeoutText],
  ['600015', timeoutText],
  ['ENV_UNAVAILABLE', simUnavailableText],
  ['600008', simUnavailableText],
  ['600011', simUnavailableText],
  ['600012', simUnavailableText],
  ['CONFIG_MISSING', configurationText],
  ['600017', configurationText],
  ['CANCELLED', '已取消本机号码登录'],
]);

const channel = 'cn.kestrafe.customer/one_click_login';

export class MethodChannelOneClickLoginService implements OneClickLoginService {
  readonly #host: Host;

  constructor(host: Host) {
    this.#host = host;
  }

  async isAvailable() {
    try {
      await this.#host.invoke(channel, 'initialize');
      return (await this.#host.invoke(channel, 'isAvailable')) ?? false;
    } catch (error) {
      if (error instanceof HostMethodMissing) return false;
      throw readable(error);
    }
  }

  async getLoginToken() {
    try {
      await this.#host.invoke(channel, 'initialize');
      await this.#prefetch();
      return (await this.#host.invoke(channel, 'getLoginToken')) ?? undefined;
    } catch (error) {
      if (error instanceof HostError && error.code === 'CANCELLED') return undefined;
      if (error instanceof HostError && error.code === 'SWITCH_PHONE')
        throw new OneClickLoginSwitchRequested();
      throw readable(error);
    }
  }

  /** Only makes the carrier's screen appear sooner, so most failures don't matter. */
  async #prefetch() {
    try {
      await this.#host.invoke(channel, 'prefetch');
    } catch (error) {
      const endsLogin =
        !(error instanceof HostError) || ['IN_PROGRESS', 'CANCELLED', 'CONFIG_MISSING'].includes(error.code);
      if (endsLogin) throw error;
    }
  }
}

function readable(error: unknown) {
  if (error instanceof HostMethodMissing) {
    return new OneClickLoginException('当前安装包未集成本机号码认证 SDK');
  }
  if (!(error instanceof HostError)) return error;
  const text = failureTexts.get(error.code) ?? '本机号码认证暂不可用，请稍后重试或使用其他登录方式';
  return new OneClickLoginException(text, error.code);
}

export const oneClickLoginServiceProvider = provider<OneClickLoginService>(
  'oneClickLoginService',
  () => new MethodChannelOneClickLoginService(host),
  { keep: true },
);
