import { StateError } from '#core/errors/state-error.ts';
import { withTimeLimit } from '#core/errors/time-limit.ts';
import { host } from '#platform/host/index.ts';

const channel = 'cn.kestrafe.customer/privacy_consent';

/** Then the person may try again. */
const answerLimitMs = 5_000;

/** The host stores the answer; anything but `true` counts as no. */
export const privacyConsentStore = {
  async isAccepted() {
    return (await withTimeLimit(answerLimitMs, host.invoke(channel, 'isAccepted'))) === true;
  },
  async accept() {
    const stored = await withTimeLimit(answerLimitMs, host.invoke(channel, 'accept'));
    if (stored !== true) throw new StateError('隐私授权保存失败');
  },
};

export type PrivacyConsentStore = typeof privacyConsentStore;
