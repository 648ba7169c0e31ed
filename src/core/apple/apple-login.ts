import { CodedError } from '#core/errors/readable-error.ts';

/** What an authorization by Apple contains for the backend. */
export interface AppleAuthorizationReceipt {
  readonly authorizationCode: string;
  readonly nonce: string;
}

export class AppleLoginException extends CodedError {
  override readonly name = 'AppleLoginException';
}

/** Android phones have no sign-in with Apple. */
export const AppleLogin = {
  async isAvailable(): Promise<boolean> {
    return false;
  },

  async authorize(): Promise<AppleAuthorizationReceipt | undefined> {
    throw new AppleLoginException('APPLE_UNSUPPORTED_PLATFORM', '当前平台不支持 Apple 登录');
  },
};
