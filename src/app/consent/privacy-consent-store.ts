import { StateError } from '#core/errors/state-error.ts';
import { host } from '#platform/host/index.ts';

const channel = 'cn.kestrafe.customer/privacy_consent';

/** The host stores the answer; anything but `true` counts as no. */
export const privacyConsentStore = {
  async isAccepted() {
    return (await host.invoke(channel, 'isAccepted')) === true;
  },
  async accept() {
    if ((await host.invoke(channel, 'accept')) !== true) throw new StateError('隐私授权保存失败');
  },
};

export type PrivacyConsentStore = typeof privacyConsentStore;
