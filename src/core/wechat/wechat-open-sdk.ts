import { ApiConnectionException } from '#api/client/errors.ts';
import shareIconUrl from '#assets/branding/corvane-share-icon.png?url&no-inline';
import { CodedError } from '#core/errors/readable-error.ts';
import { readUrl } from '#core/network/read-url.ts';
import { randomToken } from '#core/session/random-token.ts';
import {
  type AnswerOf,
  type ArgumentsOf,
  type Host,
  type HostCalls,
  HostError,
  type HostMethod,
  HostMethodMissing,
  host,
  hostTextForPeople,
  type WechatAnswer,
} from '#platform/host/index.ts';
import { provider } from '#runtime/providers/index.ts';
import { readWechatOpenSdkEvent, type WechatOpenSdkEvent } from './wechat-open-sdk-event.ts';

/** WeChat could not do what it was asked for. The code may also be one of the host's. */
export class WechatOpenSdkException extends CodedError {
  override readonly name = 'WechatOpenSdkException';
}

const methods = 'cn.kestrafe.corvane/wechat_open_sdk/methods';
const events = 'cn.kestrafe.corvane/wechat_open_sdk/events';
type Calls = HostCalls[typeof methods];

const largestImageBytes = 10 * 1024 * 1024;

/** To a chat, or to the person's Moments. */
export type WechatShareScene = 'session' | 'timeline';

export type WechatMiniProgramEnvironment = 'release' | 'test' | 'preview';

export interface WechatMiniProgramRequest {
  /** The mini program's account, which begins with `gh_`. */
  readonly userName: string;
  /** The page with its query. */
  readonly path: string;
  readonly environment: WechatMiniProgramEnvironment;
}

export interface WechatAuthorizationReceipt {
  readonly code: string;
}

export interface WechatLaunchReceipt {
  readonly accepted: boolean;
}

/** The only way to WeChat. Whatever fails is a `WechatOpenSdkException` with a text for people. */
export class WechatOpenSdk {
  readonly #host: Host;

  constructor(host: Host) {
    this.#host = host;
  }

  async isWechatInstalled(): Promise<boolean> {
    return (await this.#invoke('isWechatInstalled')) ?? false;
  }

  /** Lets the person sign in with WeChat; returns `undefined` when they cancelled. */
  async authorize(): Promise<WechatAuthorizationReceipt | undefined> {
    // Only the answer to this very request comes back with it.
    const state = randomToken(24);
    try {
      const answer = await this.#invoke('authorize', { state });
      if (answer?.state === state && answer.code) return { code: answer.code };
    } catch (error) {
      if (error instanceof WechatOpenSdkException && error.code === 'CANCELLED') return undefined;
      throw error;
    }
    throw new WechatOpenSdkException('WECHAT_AUTH_RESPONSE_INVALID', '微信授权结果无效，请重试');
  }

  /** The receipt shows whether WeChat has opened the mini program. */
  async launchMiniProgram(request: WechatMiniProgramRequest): Promise<WechatLaunchReceipt> {
    const userName = request.userName.trim();
    const path = request.path.trim();
    if (!userName.startsWith('gh_') || !path) {
      throw new WechatOpenSdkException('WECHAT_MINI_PROGRAM_REQUEST_INVALID', '微信小程序拉起参数无效');
    }
    const environment = upperCase(request.environment);
    const answer = await this.#invoke('launchMiniProgram', { userName, path, environment });
    return { accepted: answer?.accepted === true };
  }

  async shareImage(imageData: Uint8Array, scene: WechatShareScene): Promise<WechatLaunchReceipt> {
    if (imageData.length < 1 || imageData.length > largestImageBytes) {
      throw new WechatOpenSdkException('WECHAT_SHARE_IMAGE_INVALID', '分享图片无效或超过 10 MB');
    }
    return acceptedShare(await this.#invoke('shareImage', { imageData, scene: upperCase(scene) }));
  }

  /** Asks a friend to pay an order. */
  async shareFriendPayLink(link: string): Promise<void> {
    const url = friendPayAddress(link);
    const thumbnail = await loadShareIcon();
    const answer = await this.#invoke('shareWebpage', {
      url,
      title: '澜栖汇订单',
      description: '这单你帮我付一下呗，下次换我请你~',
      thumbnail,
    });
    acceptedShare(answer);
  }

  /** Calls `listener` for WeChat's callbacks, `onError` for unreadable ones, until the returned function is called. */
  events(listener: (event: WechatOpenSdkEvent) => void, onError: (error: unknown) => void = () => {}) {
    return this.#host.events(
      events,
      (callback) => {
        let event: WechatOpenSdkEvent;
        try {
          event = readWechatOpenSdkEvent(callback);
        } catch (error) {
          onError(error);
          return;
        }
        listener(event);
      },
      onError,
    );
  }

  async #invoke<M extends HostMethod<typeof methods>>(
    method: M,
    ...args: ArgumentsOf<Calls[M]>
  ): Promise<AnswerOf<Calls[M]>> {
    try {
      return await this.#host.invoke(methods, method, ...args);
    } catch (error) {
      if (error instanceof HostMethodMissing) {
        throw new WechatOpenSdkException('WECHAT_UNSUPPORTED_PLATFORM', '当前安装包未包含微信 OpenSDK');
      }
      if (!(error instanceof HostError)) throw error;
      throw new WechatOpenSdkException(
        error.code,
        hostTextForPeople(error.message) ?? '微信 OpenSDK 调用失败',
      );
    }
  }
}

export const wechatOpenSdkProvider = provider('wechatOpenSdk', () => new WechatOpenSdk(host), { keep: true });

const upperCase = <T extends string>(name: T) => name.toUpperCase() as Uppercase<T>;

function acceptedShare(answer: WechatAnswer | null): WechatLaunchReceipt {
  if (answer?.accepted === true) return { accepted: true };
  throw new WechatOpenSdkException('WECHAT_SHARE_REJECTED', '未能打开微信，请重试');
}

/** The address in the form in which it was checked. */
function friendPayAddress(link: string) {
  const url = readUrl(link);
  const isFriendPayPage =
    url?.protocol === 'https:' &&
    !url.username &&
    !url.password &&
    url.pathname === '/friend-pay' &&
    url.hash.length > 1;
  if (isFriendPayPage) return url.href;
  throw new WechatOpenSdkException('WECHAT_SHARE_URL_INVALID', '代付链接无效，请刷新重试');
}

async function loadShareIcon() {
  try {
    const response = await fetch(shareIconUrl);
    return new Uint8Array(await response.arrayBuffer());
  } catch (cause) {
    throw new ApiConnectionException(undefined, { cause });
  }
}
