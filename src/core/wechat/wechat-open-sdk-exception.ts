import { ReadableError } from '#core/errors/readable-error.ts';

/** WeChat could not do what it was asked for. The code may also be one of the host's. */
export class WechatOpenSdkException extends ReadableError {
  override readonly name = 'WechatOpenSdkException';
  readonly code: string;

  constructor(code: string, message: string) {
    super(message);
    this.code = code;
  }
}
