import { expect, test } from 'vitest';
import { ApiResponse } from './api-response.ts';
import { ApiException, ApiResponseException } from './errors.ts';

const response = (statusCode: number, body: unknown) =>
  new ApiResponse(
    statusCode,
    new TextEncoder().encode(typeof body === 'string' ? body : JSON.stringify(body)),
    {},
  );

const refused = { success: false, code: 'ORDER_CLOSED', message: '订单已关闭' };

test('a successful answer holds its data', () => {
  expect(response(200, { success: true, data: { id: 1 } }).decodeData()).toEqual({ id: 1 });
});

test.each([
  ['no data', () => response(200, { success: true }).decodeData()],
  ['a list', () => response(200, { success: true, data: [] }).decodeData()],
  ['no content', () => response(204, '').decodeData()],
  ['no JSON', () => response(502, '<html>').decodeData()],
  ['no envelope', () => response(200, []).decodeData()],
  ['no error shape', () => response(500, { success: false, code: 'X' }).decodeData()],
  ['half a character', () => new ApiResponse(200, Uint8Array.of(0xe6), {}).decodeData()],
])('an answer with %s is unusable', (_, read) => {
  expect(read).toThrow(new ApiResponseException('服务响应异常，请稍后重试'));
});

test.each([
  [409, refused],
  [200, refused],
  [200, { ...refused, success: 'true' }],
])('a refusal with status %d tells what the backend said', (statusCode, body) => {
  const error = { code: 'ORDER_CLOSED', message: '订单已关闭', requestId: '' };
  expect(() => response(statusCode, body).decodeData()).toThrow(new ApiException(statusCode, error));
});
