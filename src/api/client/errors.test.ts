import { expect, test } from 'vitest';
import { errorText, requestFailures } from '#core/errors/error-text.ts';
import { StateError } from '#core/errors/state-error.ts';
import {
  ApiConnectionException,
  ApiError,
  ApiException,
  DataFormatException,
  isSessionExpired,
  OperationTimeoutException,
  SessionChangedException,
  SessionExpiredException,
} from './errors.ts';

test('an error body needs a code and a message; the rest may be missing but not wrong', () => {
  const body = { code: 'X', message: '不行' };
  expect(ApiError.fromJson({ ...body, requestId: null, errors: null })).toEqual({ ...body, requestId: '' });
  for (const wrong of [null, { code: 'X' }, { ...body, requestId: 1 }, { ...body, errors: {} }]) {
    expect(() => ApiError.fromJson(wrong)).toThrow(new DataFormatException('Invalid API error response'));
  }
});

const refused = (statusCode: number, code: string) =>
  new ApiException(statusCode, { code, message: '不行', requestId: '' });

test.each([
  { error: refused(401, 'UNAUTHORIZED'), expired: true, rejected: true },
  { error: refused(401, 'ACCESS_TOKEN_INVALID'), expired: true, rejected: true },
  { error: refused(401, 'REFRESH_TOKEN_INVALID'), expired: true, rejected: false },
  { error: refused(403, 'SESSION_INVALID'), expired: false, rejected: false },
  { error: new SessionExpiredException(), expired: true, rejected: false },
  { error: new SessionChangedException(), expired: false, rejected: false },
])('$error.statusCode $error.error.code: expired $expired, token rejected $rejected', (row) => {
  expect([isSessionExpired(row.error), row.error.isAccessTokenRejected]).toEqual([row.expired, row.rejected]);
});

test('a failed request says whether it may have been done', () => {
  const effects = [400, 401, 404, 408, 409, 422, 429, 500, 503].map((status) => refused(status, 'X').effect);
  const [no, perhaps] = ['refused', 'unknown'];
  expect(effects).toEqual([no, 'none', no, perhaps, 'earlier', no, 'none', perhaps, perhaps]);
  expect(new ApiConnectionException().effect).toBe(perhaps);
});

test.each([
  [refused(409, 'ORDER_CLOSED'), '不行'],
  [new ApiConnectionException(), '网络连接失败，请检查网络后重试'],
  [new StateError('地址已失效'), '地址已失效'],
  [new OperationTimeoutException(8000), '保存失败'],
  [new TypeError('undefined is not a function'), '保存失败'],
  [undefined, '保存失败'],
  [
    new ApiConnectionException('下载失败', { cause: new DOMException('', 'QuotaExceededError') }),
    '存储空间不足，请清理手机空间后重试',
  ],
])('people read a text of their own: %s', (error, text) => {
  expect(errorText(error, '保存失败')).toBe(text);
});

test('a screen that tells what went wrong with a request only keeps other texts to itself', () => {
  expect(errorText(new ApiConnectionException('断网了'), '加载失败', requestFailures)).toBe('断网了');
  expect(errorText(new StateError('请先登录'), '加载失败', requestFailures)).toBe('加载失败');
});
