import { expect, test } from 'vitest';
import { validAppConfig } from './app-config.ts';

const alipay = {
  paymentOrigin: 'https://qr.pay.test',
  webOrigin: 'https://pay.test',
  appHost: 'app',
  appPackage: 'test.pay',
};

test.each([
  ['dev', 'http://127.0.0.1:8080/api/v1'],
  ['prod', 'https://api.test/api/v1'],
])('%s may talk to %s', (environment, apiBaseUrl) => {
  expect(validAppConfig(environment, apiBaseUrl, alipay)).toEqual({ environment, apiBaseUrl, alipay });
});

test.each([
  ['Prod', 'https://api.test', 'Unsupported APP_ENV: Prod'],
  ['dev', '  ', 'API_BASE_URL must be provided as a build-time definition'],
  ['dev', '/api/v1', 'API_BASE_URL must be an absolute URL'],
  ['dev', 'mailto:someone', 'API_BASE_URL must be an absolute URL'],
  ...['http://api.test', 'https://localhost', 'https://127.0.0.1', 'https://[::1]/api/v1'].map((url) => [
    'prod',
    url,
    'Production API_BASE_URL must use HTTPS and a non-loopback host',
  ]),
])('%s with "%s" stops the start: %s', (environment = '', apiBaseUrl = '', message) => {
  expect(() => validAppConfig(environment, apiBaseUrl, alipay)).toThrow(message);
});

test('payments in production go to sites with HTTPS only', () => {
  const configure = (environment: string, paymentOrigin: string) => () =>
    validAppConfig(environment, 'https://api.test', { ...alipay, paymentOrigin });
  expect(configure('dev', 'http://127.0.0.1:8080')).not.toThrow();
  expect(configure('prod', 'http://pay.test')).toThrow('Production payments must use HTTPS');
  expect(configure('prod', 'https://pay.test/')).toThrow('must be an origin');
});
