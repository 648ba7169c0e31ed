/*
 * Checks which page address comes out, and that bad input throws instead of giving a broken link.
 */
import { expect, test } from 'vitest';
import { workerShareUrl } from './worker-share-link.ts';

// The port stays with the host, while the path of the backend's address is dropped.
test.each([
  ['https://api.example.com/api/v1', 'W_001', 'https://api.example.com/wechat/workers/W_001'],
  ['https://api.example.com:8443/api/v1', 'W-1', 'https://api.example.com:8443/wechat/workers/W-1'],
])('the page of a technician lies on the host of %s', (origin, workerNo, url) => {
  expect(workerShareUrl(origin, workerNo)).toBe(url);
});

test.each([
  ['ftp://api.example.com', 'W1'],
  ['not an address', 'W1'],
  ...['w001', '-W1', ' W1', 'W1\n', 'W'.repeat(33), 'W1/../admin'].map((no) => ['https://a.example', no]),
])('%s and %j make no link', (origin, workerNo) => {
  expect(() => workerShareUrl(origin as string, workerNo as string)).toThrow('技师分享链接暂不可用，请重试');
});
