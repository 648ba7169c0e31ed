import { StateError } from '#core/errors/state-error.ts';

const environments = ['dev', 'test', 'prod'] as const;
export type AppEnvironment = (typeof environments)[number];

/** Which backend this application talks to. */
export interface AppConfig {
  readonly environment: AppEnvironment;
  /** An absolute address that ends in `/api/v1`; the endpoints append their paths to it. */
  readonly apiBaseUrl: string;
}

const loopbackHosts = ['localhost', '127.0.0.1', '[::1]'];

export const AppConfig = {
  fromEnvironment(): AppConfig {
    return validAppConfig(
      served('app-env') ?? import.meta.env.APP_ENV ?? 'prod',
      served('api-base-url') ?? import.meta.env.API_BASE_URL ?? '',
    );
  },
};

/** The server of the page may write the address into it, so that one build works on any port. */
function served(name: string) {
  return document.querySelector<HTMLMetaElement>(`meta[name="${name}"]`)?.content;
}

export function validAppConfig(environmentName: string, apiBaseUrl: string): AppConfig {
  const environment = environments.find((name) => name === environmentName);
  if (!environment) throw new StateError(`Unsupported APP_ENV: ${environmentName}`);
  if (!apiBaseUrl.trim()) {
    throw new StateError(
      'API_BASE_URL must be provided as a build-time definition; localhost is not a safe device default',
    );
  }
  const url = absoluteUrl(apiBaseUrl);
  if (!url?.hostname) throw new StateError('API_BASE_URL must be an absolute URL');
  if (environment === 'prod' && (url.protocol !== 'https:' || loopbackHosts.includes(url.hostname))) {
    throw new StateError('Production API_BASE_URL must use HTTPS and a non-loopback host');
  }
  return { environment, apiBaseUrl };
}

function absoluteUrl(text: string) {
  try {
    return new URL(text);
  } catch {
    return undefined;
  }
}
