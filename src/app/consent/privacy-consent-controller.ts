import type { ReactNode } from 'react';
import { Notifier, notifier, port } from '#runtime/providers/index.ts';
import type { PrivacyConsentStore } from './privacy-consent-store.ts';

interface PrivacyConsentState {
  /** The stored answer is still being read, or the app starts from it. */
  restoring: boolean;
  /** The person's answer is being processed. */
  busy: boolean;
  errorText?: string;
  /** Once it exists, it replaces the consent screen for good. */
  application?: ReactNode;
}

interface PrivacyConsentOptions {
  store: PrivacyConsentStore;
  startApplication(): Promise<ReactNode>;
  exitApplication(): Promise<void>;
}

export const privacyConsentOptionsProvider = port<PrivacyConsentOptions>('PrivacyConsentOptions');

export const privacyConsentProvider = notifier('PrivacyConsent', () => new PrivacyConsentController());

/** Nothing of the real app exists before the person has agreed. */
export class PrivacyConsentController extends Notifier<PrivacyConsentState> {
  override build(): PrivacyConsentState {
    void this.#restore();
    return { restoring: true, busy: false };
  }

  async accept() {
    if (!this.#canAnswer) return;
    this.update({ busy: true, errorText: undefined });
    try {
      await this.#options.store.accept();
    } catch {
      this.update({ busy: false, errorText: '无法保存隐私授权，请重试。' });
      return;
    }
    await this.#start();
  }

  /** Declining is not stored: the next start asks again. */
  async decline() {
    if (!this.#canAnswer) return;
    this.update({ busy: true });
    try {
      await this.#options.exitApplication();
      this.update({ busy: false });
    } catch {
      this.update({ busy: false, errorText: '已拒绝，您可以关闭应用。' });
    }
  }

  async #restore() {
    const { store } = this.#options;
    try {
      if (await store.isAccepted()) await this.#start();
      else this.update({ restoring: false });
    } catch {
      this.update({ restoring: false, errorText: '无法读取隐私授权记录，请重新阅读并选择。' });
    }
  }

  async #start() {
    try {
      const application = await this.#options.startApplication();
      this.update({ restoring: false, busy: false, application });
    } catch (error) {
      console.error('Application start failed', error);
      this.update({ restoring: false, busy: false, errorText: '启动失败，请稍后重试。' });
    }
  }

  get #options() {
    return this.ref.read(privacyConsentOptionsProvider);
  }

  get #canAnswer() {
    const { restoring, busy, application } = this.state;
    return !restoring && !busy && !application;
  }
}
