// @vitest-environment happy-dom
import { act } from 'react';
import type { Root } from 'react-dom/client';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { CustomerAddressModel } from '#api/customer-addresses-models.ts';
import { customerAddressRepositoryProvider } from '#api/endpoints.ts';
import { deviceLocationServiceProvider } from '#core/location/device-location-service.ts';
import { type RouteStack, routeStackProvider } from '#runtime/navigation/index.ts';
import { showPages } from '#runtime/navigation/testing/show-pages.tsx';
import { Container, override } from '#runtime/providers/index.ts';
import { CustomerAddressFormPage } from './customer-address-form-page.tsx';
import { CustomerAddressesPage } from './customer-addresses-page.tsx';

/**
 * The copy that the form is opened with. The tests tell it from the newer one by its contact name,
 * 林晓棠.
 */
const opened: CustomerAddressModel = {
  id: 'home',
  contactName: '林晓棠',
  contactGender: 'FEMALE',
  contactPhone: '13800000001',
  contactPhoneMasked: '138****0001',
  provinceCode: '330000',
  provinceName: '浙江省',
  cityCode: '330100',
  cityName: '杭州市',
  districtCode: '330106',
  districtName: '西湖区',
  mapAddress: '文新家园 5 幢',
  formattedAddress: '文新家园 5 幢',
  doorplate: '1203 室',
  latitude: 30.2,
  longitude: 120.1,
  locationReady: true,
  label: undefined,
  isDefault: true,
};
let there: readonly CustomerAddressModel[];
/**
 * Reads `there` when it is called, so assigning a new array is enough to change what the next load
 * returns.
 */
const list = vi.fn(async () => there);
/**
 * Answers with the sent body laid over `opened`, as a backend would return the saved address.
 */
const update = vi.fn(async (_: string, body: object) => ({ ...opened, ...body }));

let root: Root;
let navigator: RouteStack;

beforeEach(async () => {
  there = [opened];
  const container = new Container([
    override(customerAddressRepositoryProvider, { list, update } as never),
    override(deviceLocationServiceProvider, {} as never),
  ]);
  navigator = container.notifier(routeStackProvider);
  root = await showPages(container);
  await act(async () => void navigator.push(<CustomerAddressesPage />));
  // The form keeps the `opened` copy from here on. Changing `there` afterwards is what makes that
  // copy outdated.
  await act(async () => void navigator.push(<CustomerAddressFormPage address={opened} />));
  // The other phone has just changed it.
  there = [{ ...opened, contactName: '林建国' }];
});
afterEach(() => {
  act(() => root.unmount());
  // One test switches to fake timers; without this they would stay in place for the tests after
  // it.
  vi.useRealTimers();
});

const save = () =>
  act(async () => {
    // A missing button raises no error here. It shows up only when the expected call of `update`
    // doesn't come.
    document.querySelector<HTMLElement>('[data-testid="customerAddressSaveButton"]')?.click();
  });

test('a form that was open meanwhile leaves what it didn’t touch', async () => {
  // No field was edited, so the name that is sent has to come from the reloaded list and not from
  // the form.
  await save();
  expect(update).toHaveBeenLastCalledWith('home', expect.objectContaining({ contactName: '林建国' }));
});

test('a list that hangs keeps nobody from saving', async () => {
  vi.useFakeTimers();
  // Just the next call hangs, which is the refresh at the start of the save. Later loads answer
  // again.
  list.mockReturnValueOnce(new Promise(() => {}));
  // The mock keeps its calls from test to test, and `toHaveBeenCalledOnce` below must count this
  // save alone.
  update.mockClear();
  await save();
  expect(update).not.toHaveBeenCalled();
  // Matches the 2,000 ms that the form grants the refresh. A longer limit there would leave
  // `update` uncalled here.
  await act(() => vi.advanceTimersByTimeAsync(2_000));
  expect(update).toHaveBeenCalledOnce();
});

test('the list shows it to whoever comes back from a form', async () => {
  await act(async () => navigator.back());
  // This name was set after both pages had been pushed, so it proves that the list has taken in
  // newer data.
  expect(document.body.textContent).toContain('林建国');
});
