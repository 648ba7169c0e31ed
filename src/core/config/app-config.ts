import { StateError } from '#core/errors/state-error.ts';
import { readUrl } from '#core/network/read-url.ts';
import { port } from '#runtime/providers/index.ts';

const environments = ['dev', 'test', 'prod'] as const;
export type AppEnvironment = (typeof environments)[number];

/** Which backend this app talks to. */
export interface AppConfig {
  readonly environment: AppEnvironment;
  /** An absolute address that ends in `/api/v1`; the endpoints append their paths to it. */
  readonly apiBaseUrl: string;
  readonly alipay: AlipaySites;
}

/** Where a payment with Alipay may lead. */
export interface AlipaySites {
  /** `https://…`: the one site whose pages a payment begins with. */
  readonly paymentOrigin: string;
  /** The site on which it may go on, with all sub-domains. */
  readonly webOrigin: string;
  /** What links to the Alipay app name as their host. */
  readonly appHost: string;
  /** The Alipay app on Android. */
  readonly appPackage: string;
}

/** The backend's address, by which the device also tells apart what belongs to which backend. */
export const apiBaseUrlProvider = port<string>('ApiBaseUrl');

const loopbackHosts = ['localhost', '127.0.0.1', '[::1]'];

export const AppConfig = {
  fromEnvironment(): AppConfig {
    return validAppConfig(
      served('app-env') ?? import.meta.env.APP_ENV ?? 'prod',
      served('api-base-url') ?? import.meta.env.API_BASE_URL ?? '',
      {
        paymentOrigin:
          served('alipay-payment-origin') ?? import.meta.env.ALIPAY_PAYMENT_ORIGIN ?? 'https://qr.alipay.com',
        webOrigin: served('alipay-web-origin') ?? import.meta.env.ALIPAY_WEB_ORIGIN ?? 'https://alipay.com',
        appHost: import.meta.env.ALIPAY_APP_HOST ?? 'platformapi',
        appPackage: import.meta.env.ALIPAY_APP_PACKAGE ?? 'com.eg.android.AlipayGphone',
      },
    );
  },
};

/** The server of the page may write the address into it, so that one build works on any port. */
function served(name: string) {
  return document.querySelector<HTMLMetaElement>(`meta[name="${name}"]`)?.content;
}

export function validAppConfig(environmentName: string, apiBaseUrl: string, alipay: AlipaySites): AppConfig {
  const environment = environments.find((name) => name === environmentName);
  if (!environment) throw new StateError(`Unsupported APP_ENV: ${environmentName}`);
  if (!apiBaseUrl.trim()) {
    throw new StateError(
      'API_BASE_URL must be provided as a build-time definition; localhost is not a safe device default',
    );
  }
  const url = readUrl(apiBaseUrl);
  if (!url?.hostname) throw new StateError('API_BASE_URL must be an absolute URL');
  if (environment === 'prod' && (url.protocol !== 'https:' || loopbackHosts.includes(url.hostname))) {
    throw new StateError('Production API_BASE_URL must use HTTPS and a non-loopback host');
  }
  for (const origin of [alipay.paymentOrigin, alipay.webOrigin]) {
    const site = readUrl(origin);
    if (site?.origin !== origin)
      throw new StateError(`${origin} must be an origin, such as https://pay.test`);
    if (environment === 'prod' && site.protocol !== 'https:') {
      throw new StateError('Production payments must use HTTPS');
    }
  }
  return { environment, apiBaseUrl, alipay };
}
