/*
 * Covers the two hard cases of saving an address: a repeated save after a lost answer, and a form
 * that merges with a newer copy. The first test runs `saveAddress` against a small in-memory
 * backend whose connection can be cut. The second calls `withChanges` directly with three plain
 * objects.
 */
import { expect, test } from 'vitest';
import { ApiConnectionException } from '#api/client/errors.ts';
import type { CustomerAddressesApi } from '#api/customer-addresses-api.ts';
import type { CustomerAddressBody, CustomerAddressModel } from '#api/customer-addresses-models.ts';
import type { SignedIn } from '#api/deferred-endpoint.ts';
import { customerAddressRepositoryProvider } from '#api/endpoints.ts';
import { Container, override } from '#runtime/providers/index.ts';
import { saveAddress, withChanges } from './customer-addresses.ts';

test('a new address that is corrected after its answer got lost exists once, beside an old one that said the same', async () => {
  const [first, corrected] = ['顶楼', '三楼'].map((doorplate) => ({ doorplate }) as CustomerAddressBody);
  if (!first || !corrected) return;
  // The old address says exactly what the first attempt sends, so its content can't tell the two
  // apart; only its id in `others` can.
  let there = [{ ...first, id: 'old' } as CustomerAddressModel];
  const others = ['old'];
  let isReachable = true;
  const repository: Partial<SignedIn<CustomerAddressesApi>> = {
    async list() {
      if (!isReachable) throw new ApiConnectionException();
      return there;
    },
    async create(body) {
      // The address is stored before the connection fails, which is how an answer gets lost. With
      // one address there, the id becomes `new 1`.
      there = [...there, { ...body, id: `new ${there.length}` } as CustomerAddressModel];
      isReachable = false;
      throw new ApiConnectionException();
    },
    async update(id, body) {
      const changed = { ...body, id } as CustomerAddressModel;
      there = there.map((address) => (address.id === id ? changed : address));
      return changed;
    },
  };
  const app = new Container([
    override(customerAddressRepositoryProvider, repository as SignedIn<CustomerAddressesApi>),
  ]);
  await expect(saveAddress(app, { body: first, others })).rejects.toThrow('暂未确认');
  isReachable = true;
  // `old` and `new 1` both match `sentBefore`, but `others` rules out `old`. So `new 1` is updated
  // to 三楼 and nothing is created.
  await saveAddress(app, { body: corrected, sentBefore: [first], others });
  expect(there).toMatchObject([{ id: 'old', doorplate: '顶楼' }, { doorplate: '三楼' }]);
});

test('a new phone number leaves the place that another phone has given the address, and a new place comes whole', () => {
  const opened = {
    contactPhone: '1',
    label: null,
    districtCode: '330106',
    mapAddress: 'A',
    doorplate: '3 楼',
  };
  const newest = { ...opened, contactPhone: '5', districtCode: '330102', mapAddress: 'C' };
  const saved = (part: object) =>
    withChanges(...([newest, opened, { ...opened, ...part }] as unknown as Parameters<typeof withChanges>));
  expect(saved({ contactPhone: '2' })).toMatchObject({ ...newest, contactPhone: '2' });
  // A changed doorplate takes the whole place from the form, so the district goes back to 330106,
  // while the untouched phone number stays at the newest 5.
  expect(saved({ doorplate: '4 楼' })).toMatchObject({ ...opened, contactPhone: '5', doorplate: '4 楼' });
});
