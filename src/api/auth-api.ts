import {
  AccountCancellationEligibility,
  AccountCancellationResult,
  AuthTokenResult,
  LoginProviderAvailability,
  SendCodeResult,
  SocialLoginApiResult,
} from './auth-models.ts';
import {
  type AccessToken,
  anything,
  Endpoint,
  nothing,
  type Path,
  path,
  shortTimeoutMs,
} from './endpoint.ts';

/** The installation that signs in. The version is absent when it can't be read. */
export interface SignInClient {
  readonly deviceId: string;
  readonly appVersion?: string;
  readonly buildNumber?: number;
  readonly inviterCode?: string;
}

/** Where the code for a new password goes. */
export type PasswordChangeChannel = 'PHONE' | 'EMAIL';

/** Everything around a session: signing in, refreshing, signing out, the password and the account's end. */
export class AuthApi extends Endpoint {
  protected override readonly timeoutMs = shortTimeoutMs;

  loginProviders() {
    return this.call('GET', path`/public/auth/providers`, LoginProviderAvailability);
  }

  sendPhoneCode(phone: string) {
    return this.call('POST', path`/public/auth/phone/send-code`, SendCodeResult, { body: { phone } });
  }

  loginWithPhone(phone: string, code: string, client: SignInClient) {
    return this.#signIn(path`/public/auth/phone/login`, { phone, code }, client);
  }

  loginWithPassword(phone: string, password: string, client: SignInClient) {
    return this.#signIn(path`/public/auth/password/login`, { phone, password }, client);
  }

  loginWithCarrierToken(token: string, client: SignInClient) {
    return this.#signIn(path`/public/auth/phone/one-click-login`, { token }, client);
  }

  loginWithWechat(code: string, client: SignInClient) {
    return this.call('POST', path`/public/auth/wechat/login`, SocialLoginApiResult, {
      body: signInBody({ code }, client),
    });
  }

  continueWechatLogin(bindingTicket: string, client: SignInClient) {
    return this.#signIn(path`/public/auth/wechat/continue`, { bindingTicket }, client);
  }

  bindWechatPhone(bindingTicket: string, phone: string, code: string, client: SignInClient) {
    return this.#signIn(path`/public/auth/wechat/bind-phone`, { bindingTicket, phone, code }, client);
  }

  bindWechatCarrierPhone(bindingTicket: string, token: string, client: SignInClient) {
    return this.#signIn(path`/public/auth/wechat/bind-carrier-phone`, { bindingTicket, token }, client);
  }

  /** The same request id gets the same answer again: an answer that got lost costs no session. */
  refresh(refreshToken: string, refreshRequestId?: string) {
    return this.call('POST', path`/public/auth/refresh`, AuthTokenResult, {
      body: { refreshToken, refreshRequestId },
    });
  }

  logout(accessToken: AccessToken) {
    return this.call('POST', path`/account/logout`, anything, {
      accessToken,
      authenticate: false,
      body: {},
      mayBeEmpty: true,
    });
  }

  sendPasswordChangeCode(accessToken: AccessToken, channel: PasswordChangeChannel) {
    return this.call('POST', path`/account/password/send-code`, SendCodeResult, {
      accessToken,
      body: { channel: unlessPhone(channel) },
    });
  }

  changePassword(
    accessToken: AccessToken,
    channel: PasswordChangeChannel,
    code: string,
    newPassword: string,
  ) {
    return this.call('POST', path`/account/password/change`, nothing, {
      accessToken,
      body: { code, newPassword, channel: unlessPhone(channel) },
    });
  }

  accountCancellationEligibility(accessToken: AccessToken) {
    return this.call('GET', path`/account/cancellation/eligibility`, AccountCancellationEligibility, {
      accessToken,
    });
  }

  /** The receipt token is the caller's own: it answers for the account when nobody is signed in any more. */
  requestAccountCancellation(accessToken: AccessToken, receiptToken: string) {
    return this.call('POST', path`/account/cancellation/request`, AccountCancellationResult, {
      accessToken,
      body: { receiptToken },
    });
  }

  accountCancellationStatus(receiptToken: string) {
    return this.call('POST', path`/public/account/cancellation/status`, AccountCancellationResult, {
      body: { receiptToken },
    });
  }

  #signIn(path: Path, credentials: object, client: SignInClient) {
    return this.call('POST', path, AuthTokenResult, { body: signInBody(credentials, client) });
  }
}

function signInBody(credentials: object, { deviceId, appVersion, buildNumber, inviterCode }: SignInClient) {
  return { ...credentials, clientType: 'CUSTOMER_APP', deviceId, appVersion, buildNumber, inviterCode };
}

/** The phone is what the backend assumes. */
const unlessPhone = (channel: PasswordChangeChannel) => (channel === 'PHONE' ? undefined : channel);
