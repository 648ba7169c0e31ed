import { expect, test } from 'vitest';
import { alipayExternalNavigation, isAlipayPaymentUrl } from './alipay-navigation-policy.ts';

const sites = {
  paymentOrigin: 'https://qr.pay.test',
  webOrigin: 'https://pay.test',
  appHost: 'platform',
  appPackage: 'test.pay.app',
};
const longLink = (length: number) => 'https://qr.pay.test/'.padEnd(length, 'a');

test.each([
  ['https://qr.pay.test/bax123', true],
  ['https://qr.pay.test:443/bax123?sign=a%20b', true],
  [longLink(4096), true],
  [longLink(4097), false],
  ['https://qr.pay.test/ba x', false],
  [' https://qr.pay.test/bax', false],
  ['https:\\\\qr.pay.test/bax', false],
  ['http://qr.pay.test/bax', false],
  ['https://pay.test/bax', false],
  ['https://qr.pay.test.evil.test/bax', false],
  ['https://me@qr.pay.test/bax', false],
  ['https://qr.pay.test:8443/bax', false],
  ['https://qr.pay.test/bax#', false],
  ['https://qr.pay.test/', false],
  ['bax', false],
])('%.60s begins a payment: %s', (link, isAllowed) => {
  expect(isAlipayPaymentUrl(link, sites)).toBe(isAllowed);
});

const intent = '#Intent;scheme=alipays;package=test.pay.app;end';
test.each([
  ['alipays://platform/startapp?appId=1', 'alipays://platform/startapp?appId=1'],
  ['alipay://platform/startapp', 'alipay://platform/startapp'],
  [`intent://platform/startapp?appId=1${intent}`, 'alipays://platform/startapp?appId=1'],
  [`intent://platform/startapp${intent.replace('test.pay', 'evil')}`, undefined],
  [`intent://platform/other${intent}`, undefined],
  ['alipays://platform/startapp/other', undefined],
  ['alipays://me@platform/startapp', undefined],
  ['alipays://platform:80/startapp', undefined],
  ['https://platform/startapp', undefined],
])('%s opens %s', (link, opened) => {
  expect(alipayExternalNavigation(link, sites)).toBe(opened);
});
