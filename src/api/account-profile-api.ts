import { compressedImageMultipartFile } from '#core/media/upload-image-preprocessor.ts';
import { type AccountBindingProvider, AccountBindings } from './account-bindings-models.ts';
import { AccountProfileModel, type AccountProfileUpdate } from './account-profile-models.ts';
import { type AccessToken, anything, Endpoint, path } from './endpoint.ts';
import { jsonObject, property, text, wholeNumber, withDefault } from './json/index.ts';

/** Seconds before another code may be asked for. */
const resendAfter = property('resendAfter', wholeNumber);

/** The signed-in person's own profile, phone number, e-mail address and bound accounts. */
export class AccountProfileApi extends Endpoint {
  getProfile(accessToken: AccessToken) {
    return this.call('GET', path`/account/profile`, AccountProfileModel, { accessToken });
  }

  updateProfile(accessToken: AccessToken, { displayName, gender, birthday }: AccountProfileUpdate) {
    return this.call('PATCH', path`/account/profile`, AccountProfileModel, {
      accessToken,
      body: { displayName, gender, birthday },
    });
  }

  /** Returns the profile, in which the picture waits for its review. */
  async uploadAvatar(accessToken: AccessToken, imagePath: string) {
    return this.call('POST', path`/account/profile/avatar`, AccountProfileModel, {
      accessToken,
      form: { files: [await compressedImageMultipartFile('file', imagePath)] },
      failureTexts: { timeout: '上传超时，请稍后重试' },
    });
  }

  getBindings(accessToken: AccessToken) {
    return this.call('GET', path`/account/bindings`, AccountBindings, { accessToken });
  }

  /** WeChat takes its `code`, Apple its `authorizationCode` and `nonce`. */
  manageBinding(accessToken: AccessToken, provider: AccountBindingProvider, body: object) {
    return this.call('POST', path`/account/bindings/${provider}`, jsonObject, { accessToken, body });
  }

  sendEmailCode(accessToken: AccessToken, email: string) {
    return this.call('POST', path`/account/email/send-code`, resendAfter, { accessToken, body: { email } });
  }

  bindEmail(accessToken: AccessToken, email: string, code: string) {
    return this.call('POST', path`/account/email/bind`, anything, { accessToken, body: { email, code } });
  }

  sendBindingPhoneCode(accessToken: AccessToken, phone: string) {
    const result = property('resendAfter', withDefault(wholeNumber, 60));
    return this.call('POST', path`/account/phone/send-code`, result, { accessToken, body: { phone } });
  }

  bindPhone(accessToken: AccessToken, phone: string, code: string) {
    return this.call('POST', path`/account/phone/bind`, anything, { accessToken, body: { phone, code } });
  }

  /** The first step to another phone number: a code for the one that is bound. */
  sendCurrentPhoneCode(accessToken: AccessToken) {
    return this.call('POST', path`/account/phone/change/send-current-code`, resendAfter, {
      accessToken,
      body: {},
    });
  }

  /** Returns the ticket that the next two steps ask for. */
  verifyCurrentPhone(accessToken: AccessToken, code: string) {
    return this.call('POST', path`/account/phone/change/verify-current`, property('ticket', text), {
      accessToken,
      body: { code },
    });
  }

  sendChangedPhoneCode(accessToken: AccessToken, ticket: string, phone: string) {
    return this.call('POST', path`/account/phone/change/send-new-code`, resendAfter, {
      accessToken,
      body: { ticket, phone },
    });
  }

  changePhone(accessToken: AccessToken, ticket: string, phone: string, code: string) {
    return this.call('POST', path`/account/phone/change`, anything, {
      accessToken,
      body: { ticket, phone, code },
    });
  }
}
