import {
  CustomerInvitationSummaryModel,
  InviterBindingInfo,
  InviterBindingPreview,
} from './customer-invitation-models.ts';
import { type AccessToken, Endpoint, path, shortTimeoutMs } from './endpoint.ts';
import { property, text } from './json/index.ts';

/** The customer's own invitation code, and the person who invited them. */
export class CustomerInvitationApi extends Endpoint {
  protected override readonly timeoutMs = shortTimeoutMs;

  summary(accessToken: AccessToken) {
    return this.call('GET', path`/customer/invitation`, CustomerInvitationSummaryModel, { accessToken });
  }

  binding(accessToken: AccessToken) {
    return this.call('GET', path`/customer/invitation/binding`, InviterBindingInfo, { accessToken });
  }

  previewInviter(accessToken: AccessToken, inviterCode: string) {
    return this.call('POST', path`/customer/invitation/binding/preview`, InviterBindingPreview, {
      accessToken,
      body: { inviterCode },
    });
  }

  /** `BOUND`, or why not. */
  bindInviter(accessToken: AccessToken, inviterCode: string) {
    return this.call('POST', path`/customer/invitation/binding`, property('status', text), {
      accessToken,
      body: { inviterCode },
    });
  }
}
