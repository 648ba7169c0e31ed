/*
 * Exercises the address controller against a mocked repository. A fresh container replaces the
 * repository and the list listener before each test and waits for the first load, so each test
 * starts with a list that holds just `home`. The tests then call the notifier's methods and check
 * the returned boolean, the state and the recorded calls.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import type { CustomerAddressBody, CustomerAddressModel } from '#api/customer-addresses-models.ts';
import { Container, override } from '#runtime/providers/index.ts';
import {
  type CustomerAddressRepository,
  customerAddressRepositoryProvider,
} from '../domain/customer-address-repository.ts';
import { addressListListenerProvider, customerAddressesProvider } from './customer-addresses-controller.ts';

const home = { id: 'home' } as CustomerAddressModel;
const office = { id: 'office' } as CustomerAddressModel;
const body = {} as CustomerAddressBody;

const repository = {
  list: vi.fn<CustomerAddressRepository['list']>(),
  create: vi.fn<CustomerAddressRepository['create']>(),
  remove: vi.fn<CustomerAddressRepository['remove']>(),
};
const loaded = vi.fn();
let container: Container;

beforeEach(async () => {
  // Clears recorded calls as well as prepared answers. `list` therefore needs its answer again on
  // the next line, and `loaded` counts from zero for the exact comparison of its calls.
  vi.resetAllMocks();
  repository.list.mockResolvedValue([home]);
  container = new Container([
    override(customerAddressRepositoryProvider, repository as never),
    override(addressListListenerProvider, loaded),
  ]);
  container.listen(customerAddressesProvider, () => {});
  await container.outcome(customerAddressesProvider);
});

test('a change is refused while another one runs, and shows with the list that follows it', async () => {
  const addresses = container.notifier(customerAddressesProvider);
  repository.list.mockResolvedValue([home, office]);
  // Not awaited on purpose: `save` marks the controller as changing before its first await, so the
  // `remove` below meets a change that is still running.
  const creation = addresses.save(body);
  expect(await addresses.remove('home')).toBe(false);
  expect(await creation).toBe(true);
  expect(repository.remove).not.toHaveBeenCalled();
  expect(addresses.state.value).toEqual([home, office]);
  // Two loads, each passing one list as its one argument: first from `beforeEach`, then from the
  // refresh after the save.
  expect(loaded.mock.calls).toEqual([[[home]], [[home, office]]]);
});

test('an address that was made counts as saved even if the list can’t be loaded after it', async () => {
  const addresses = container.notifier(customerAddressesProvider);
  repository.list.mockRejectedValue(new Error('offline'));
  expect(await addresses.save(body)).toBe(true);
  expect(addresses.state).toMatchObject({ value: [home], error: new Error('offline') });
});

test('a refused change leaves the list and says why', async () => {
  const addresses = container.notifier(customerAddressesProvider);
  repository.remove.mockRejectedValue(new Error('in use'));
  expect(await addresses.remove('home')).toBe(false);
  expect(addresses.state).toMatchObject({ value: [home], error: new Error('in use'), loading: false });
});
