import { StateError } from '#core/errors/state-error.ts';
import { withTimeLimit } from '#core/errors/time-limit.ts';
import { readUrl } from '#core/network/read-url.ts';
import { type Host, HostError, host } from '#platform/host/index.ts';
import { asyncProvider, family } from '#runtime/providers/index.ts';

/** Where Alipay's links to a code lead, and where it keeps the pictures to which they may redirect. */
const codeHost: string = import.meta.env.ALIPAY_CODE_HOST ?? 'mobilecodec.alipay.com';
const pictureHost: string = import.meta.env.ALIPAY_PICTURE_HOST ?? 't.alipayobjects.com';

const redirects = [301, 302, 303, 307, 308];
const maxRequests = 4;
const maximumBytes = 5 * 1024 * 1024;
const timeLimitMs = 15_000;

const isSafe = (url: URL, hosts: readonly string[]) =>
  url.protocol === 'https:' &&
  hosts.includes(url.hostname) &&
  url.port === '' &&
  !url.username &&
  !url.password &&
  !url.hash;

/** Whether a link shows the code by which a technician confirms an account at Alipay. */
export function isAlipayConfirmationQrUri(link: string | undefined): link is string {
  const url = link === undefined ? undefined : readUrl(link);
  return url !== undefined && isSafe(url, [codeHost]) && url.pathname === '/show.htm';
}

/** Fetches the picture of such a code. Every address on the way is checked before it is asked. */
export class AlipayConfirmationQrService {
  readonly #host: Pick<Host, 'invoke'>;

  constructor(host: Pick<Host, 'invoke'>) {
    this.#host = host;
  }

  load(link: string): Promise<Uint8Array> {
    return withTimeLimit(timeLimitMs, this.#follow(link));
  }

  async #follow(link: string): Promise<Uint8Array> {
    if (!isAlipayConfirmationQrUri(link)) throw invalidAddress();
    let url = new URL(link);
    for (let request = 0; request < maxRequests; request += 1) {
      if (!isSafe(url, [codeHost, pictureHost])) throw invalidAddress();
      const { status, headers, body } = await this.#fetch(url);
      if (redirects.includes(status) && headers.location) {
        url = new URL(headers.location, url);
        continue;
      }
      const isPicture = status === 200 && headers['content-type']?.startsWith('image/');
      if (isPicture && body.length > 0) return body;
      break;
    }
    throw new StateError('认证码加载失败，请刷新后重试');
  }

  async #fetch(url: URL) {
    const request = { url: url.href, timeoutMillis: timeLimitMs, maximumBytes };
    try {
      return await this.#host.invoke('cn.kestrafe.customer/platform', 'fetchForeign', request);
    } catch (error) {
      if (!(error instanceof HostError && error.code === 'TOO_LARGE')) throw error;
      throw new StateError('认证码图片过大，请刷新后重试');
    }
  }
}

const invalidAddress = () => new StateError('认证码地址无效，请刷新后重试');

/** The picture behind a link. */
export const alipayConfirmationQrProvider = family((link: string) =>
  asyncProvider('alipayConfirmationQr', () => new AlipayConfirmationQrService(host).load(link)),
);
