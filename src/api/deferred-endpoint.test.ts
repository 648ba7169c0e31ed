import { expect, expectTypeOf, test, vi } from 'vitest';
import { AuthorizedAccessToken, type AuthorizedRunner } from '#core/session/authorized-access-token.ts';
import { pendingAnswer } from '#runtime/async/testing/pending-answer.ts';
import { ApiConnectionException } from './client/errors.ts';
import { type SignedIn, signedInEndpoint } from './deferred-endpoint.ts';
import type { AccessToken } from './endpoint.ts';

class AddressesApi {
  readonly timeoutMs = 1;
  async list(_token: AccessToken) {
    return ['家'];
  }
  async rename(_token: AccessToken, id: string, name?: string) {
    return `${id}: ${name}`;
  }
  async openToAll(place: string) {
    return place;
  }
}

const authorized: AuthorizedRunner = (action) => action(new AuthorizedAccessToken('token', authorized));

test('a signed-in endpoint offers what belongs to the account, without its token', async () => {
  expectTypeOf<keyof SignedIn<AddressesApi>>().toEqualTypeOf<'list' | 'rename'>();
  const rename = vi.spyOn(AddressesApi.prototype, 'rename');
  const addresses = signedInEndpoint(async () => new AddressesApi(), authorized);
  expectTypeOf(addresses.rename).parameters.toEqualTypeOf<[id: string, name?: string]>();

  expect(await addresses.list()).toEqual(['家']);
  expect(await addresses.rename('1', '公司')).toBe('1: 公司');
  expect(rename).toHaveBeenCalledWith(expect.any(AuthorizedAccessToken), '1', '公司');
  // Whoever awaits the endpoint itself gets it, not a call.
  expect(await addresses).toBe(addresses);
});

test('a call is made for whoever is signed in at that moment, however long its code loads', async () => {
  const code = pendingAnswer<AddressesApi>();
  const begin = vi.fn();
  const addresses = signedInEndpoint(
    () => code.promise,
    (action) => {
      begin();
      return authorized(action);
    },
  );
  const listed = addresses.list();
  expect(begin).toHaveBeenCalledOnce();
  code.resolve(new AddressesApi());
  expect(await listed).toEqual(['家']);
});

test('code that could not be fetched is fetched again by the next call', async () => {
  const load = vi.fn(async () => new AddressesApi()).mockRejectedValueOnce(new ApiConnectionException());
  const addresses = signedInEndpoint(load, authorized);
  await expect(addresses.list()).rejects.toThrow(ApiConnectionException);
  await Promise.all([addresses.list(), addresses.list()]);
  expect(load).toHaveBeenCalledTimes(2);
});
