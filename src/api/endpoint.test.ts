import { expect, test } from 'vitest';
import type { ApiClient, ApiRequest } from './client/api-client.ts';
import { ApiResponse } from './client/api-response.ts';
import {
  ApiConnectionException,
  ApiException,
  ApiResponseException,
  OperationTimeoutException,
} from './client/errors.ts';
import { anything, Endpoint, nothing, path } from './endpoint.ts';
import { anyAsText, itemsOf, record } from './json/index.ts';

class OrdersApi extends Endpoint {
  protected override readonly failureTexts = { timeout: '订单加载超时', format: '订单编号无效' };

  revisions() {
    return this.call('GET', path`/orders`, itemsOf(record({ revision: anyAsText })));
  }

  remove(id: string) {
    return this.call('DELETE', path`/orders/${id}`, nothing);
  }

  close() {
    return this.call('POST', path`/close`, nothing, {
      failureTexts: { timeout: '关闭超时', answer: '未能关闭' },
    });
  }

  leave() {
    return this.call('POST', path`/leave`, anything, { mayBeEmpty: true });
  }

  picture() {
    return this.callForBytes(path`/picture`, 'image/*', {});
  }
}

function answering(status: number, body: string) {
  return apiOver(async () => new ApiResponse(status, new TextEncoder().encode(body), {}));
}

function apiOver(send: (request: ApiRequest) => Promise<ApiResponse>) {
  return new OrdersApi({ send } as unknown as ApiClient, 'https://api.test/');
}

test('reads data, however large its numbers are', async () => {
  const body = '{"success":true,"data":{"items":[{"revision":9007199254740993},{"revision":"7"}]}}';
  const revisions = await answering(200, body).revisions();
  expect(revisions).toEqual([{ revision: '9007199254740993' }, { revision: '7' }]);
});

test.each([
  ['one malformed item', '{"success":true,"data":{"items":[{"revision":1},7]}}'],
  ['no items', '{"success":true,"data":{}}'],
  ['no data', '{"success":true,"data":null}'],
  ['no JSON', '<html>'],
])('an answer with %s fails as a whole', async (_, body) => {
  const failure = answering(200, body).revisions();
  await expect(failure).rejects.toThrow(new ApiResponseException('服务响应异常，请稍后重试'));
});

test('a command needs data too, and may say in its own words that there is none', async () => {
  const empty = answering(200, '{"success":true,"data":null}');
  await expect(empty.remove('a')).rejects.toThrow('服务响应异常，请稍后重试');
  await expect(empty.close()).rejects.toThrow('未能关闭');
});

test('an answer without content is a success only where that was agreed', async () => {
  const api = answering(204, '');
  await expect(api.leave()).resolves.toBeUndefined();
  await expect(api.remove('a')).rejects.toThrow('服务响应异常，请稍后重试');
  await expect(answering(502, '').leave()).rejects.toThrow('服务响应异常，请稍后重试');
});

test('passes on what the backend refuses', async () => {
  const refusing = answering(409, '{"success":false,"code":"ORDER_CLOSED","message":"订单已关闭"}');
  const refusal = { statusCode: 409, error: { code: 'ORDER_CLOSED', message: '订单已关闭', requestId: '' } };
  for (const failure of [refusing.remove('a'), refusing.picture()]) {
    await expect(failure).rejects.toBeInstanceOf(ApiException);
    await expect(failure).rejects.toMatchObject(refusal);
  }
});

test('names a time-out in the words of the operation or its class, and leaves other failures alone', async () => {
  const late = apiOver(() => Promise.reject(new OperationTimeoutException(15_000)));
  await expect(late.revisions()).rejects.toThrow(new ApiConnectionException('订单加载超时'));
  await expect(late.close()).rejects.toThrow(new ApiConnectionException('关闭超时'));

  const offline = new ApiConnectionException();
  await expect(apiOver(() => Promise.reject(offline)).revisions()).rejects.toBe(offline);
});

test('no id leaves its segment of the address', async () => {
  const addresses: string[] = [];
  const api = apiOver(async ({ uri }) => {
    addresses.push(uri);
    return new ApiResponse(200, new TextEncoder().encode('{"success":true,"data":{}}'), {});
  });
  for (const id of ['A-1_b.c', '../a?b#c', '王 1', '%2e%2e']) await api.remove(id);
  expect(addresses).toEqual([
    'https://api.test/orders/A-1_b.c',
    'https://api.test/orders/..%2Fa%3Fb%23c',
    'https://api.test/orders/%E7%8E%8B%201',
    'https://api.test/orders/%252e%252e',
  ]);
  for (const id of ['', '.', '..', '\ud800']) await expect(api.remove(id)).rejects.toThrow('订单编号无效');
  expect(addresses).toHaveLength(4);
});
