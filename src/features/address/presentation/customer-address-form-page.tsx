/*
 * Shows the form for a new or existing address and saves or deletes it. The place lives in an
 * `AddressForm`, which the device location and the search feed, while contact, label and doorplate
 * live in local state; saving joins both into one body. Before it sends, a save refreshes the
 * list, so that changes made elsewhere are merged in and not overwritten. The bodies already sent
 * and the ids known at the start outlast a failed attempt, which lets a retry find an address
 * whose answer got lost.
 */
import { useEffect, useRef, useState } from 'react';
import type { CustomerAddressBody, CustomerAddressModel } from '#api/customer-addresses-models.ts';
import { displayNameOf, regionsOf } from '#core/location/device-location-observation.ts';
import { deviceLocationServiceProvider } from '#core/location/device-location-service.ts';
import { waitAtMost } from '#runtime/async/wait-at-most.ts';
import { useRoute } from '#runtime/navigation/index.ts';
import { useProviders } from '#runtime/providers/index.ts';
import { useStateOf } from '#runtime/state-holder.ts';
import { useOwn } from '#runtime/use-own.ts';
import { searchAddress } from '#shared/presentation/routes.ts';
import { SearchAppBar } from '#shared/presentation/search-app-bar.tsx';
import { CorvaneAppBarSearchEntry } from '#shared/ui/bars/corvane-app-bar-search-field.tsx';
import { CorvaneBottomActionBar } from '#shared/ui/bars/corvane-bottom-action-bar.tsx';
import { CorvanePage } from '#shared/ui/bars/corvane-page.tsx';
import { CorvaneButton } from '#shared/ui/buttons/corvane-button.tsx';
import { useAction } from '#shared/ui/buttons/use-action.ts';
import { showCorvaneConfirmDialog } from '#shared/ui/dialogs/show-corvane-confirm-dialog.tsx';
import { CorvaneForm } from '#shared/ui/forms/corvane-form.tsx';
import { CorvaneFormInputCell } from '#shared/ui/forms/corvane-form-input-cell.tsx';
import { useCorvaneForm } from '#shared/ui/forms/use-corvane-form.ts';
import { CorvaneAddressLocationCard } from '#shared/ui/location/corvane-address-location-card.tsx';
import { CorvanePickerField } from '#shared/ui/pickers/corvane-picker-field.tsx';
import { CorvaneDividedRows } from '#shared/ui/surfaces/corvane-divided-rows.tsx';
import { CorvaneSurfaceCard } from '#shared/ui/surfaces/corvane-surface-card.tsx';
import { CorvaneToast } from '#shared/ui/toast/corvane-toast.ts';
import { failureToast } from '#shared/ui/toast/failure-toast.ts';
import { type AddressDetails, AddressForm, addressDetailsOf, nameOf } from '../application/address-form.ts';
import {
  customerAddressesProvider,
  removeAddress,
  saveAddress,
  withChanges,
} from '../application/customer-addresses.ts';
import { AddressContactCard, labelWidth, required } from './address-contact-card.tsx';
import styles from './customer-address-form-page.module.css';

/**
 * The region and the service address can't be typed in. Pressing them points to the search, since
 * the place has to come from a search result or the device.
 */
const askToSearch = () => CorvaneToast.show('请点击上方搜索框，搜索并选择地址');

/** Makes a new address, or changes one. */
export function CustomerAddressFormPage({ address }: { address?: CustomerAddressModel | undefined }) {
  const route = useRoute();
  const providers = useProviders();
  const form = useCorvaneForm();
  const place = useOwn(() => new AddressForm(providers.read(deviceLocationServiceProvider), address));
  const { chosen, lastLocation, isLocating, locationMessage } = useStateOf(place);

  // Read from `address` on the first render only; a later change of the prop doesn't reset what
  // was typed.
  const [details, setDetails] = useState(() => addressDetailsOf(address));
  // Merges into the latest state and not into the rendered one, so two changes before the next
  // render both survive.
  const change = (changes: Partial<AddressDetails>) => setDetails((known) => ({ ...known, ...changes }));

  useEffect(() => {
    // An existing address keeps its saved place until the customer relocates or searches; just a
    // new one starts from the device's position.
    if (!address) void place.locate();
  }, [address, place]);

  // Each body that this form has tried to send, in order. A ref keeps them across renders without
  // causing one.
  const sent = useRef<readonly CustomerAddressBody[]>([]);
  // Ids of the addresses that count as not made by this form. Undefined until a save has found a
  // known list.
  const others = useRef<readonly string[]>(undefined);
  const save = useAction(async () => {
    if (!form.validate()) return;
    const body = place.bodyWith(details);
    // Without a body there is nothing to send, and the form stays open.
    if (!body) return;
    // Another phone may have changed it since this form was opened. Nobody waits long for a list that hangs.
    await waitAtMost(
      2_000,
      providers.refresh(customerAddressesProvider).catch(() => undefined),
    );
    // The wait may have ended without a new list, so what is known here can be older, or nothing
    // at all.
    const { value: known } = providers.read(customerAddressesProvider);
    const newest = known?.find(({ id }) => id === address?.id);
    // Set once and then kept. If the first save sees `old` and its answer gets lost, a retry may
    // see `old` and `new 1`; taking the ids again would count `new 1` as a foreign address, and
    // the retry would create another.
    others.current ??= known?.map(({ id }) => id);
    // Taken before the current body is added, so it holds earlier attempts only.
    const sentBefore = sent.current;
    // Recorded before the request goes out, because a save that fails may still have reached the
    // backend.
    sent.current = [...sentBefore, body];
    // An existing address that isn't in the known list is sent as the form has it, since there is
    // no newer copy to merge with.
    await saveAddress(
      providers,
      address
        ? { id: address.id, body: newest ? withChanges(newest, address, body, sentBefore) : body }
        : {
            body,
            // Without the others it can't tell its own: an address too many is better than an old one that is lost.
            sentBefore: others.current && sentBefore,
            others: others.current,
          },
    );
    // Reached only when the save has succeeded. After a failure the form stays open, with `sent`
    // and `others` ready for the next attempt.
    route.close();
  }, failureToast('地址保存失败，请稍后重试'));

  // Takes the address as an argument because the prop may be undefined; the button that runs this
  // exists only for an existing address.
  const remove = useAction(async (address: CustomerAddressModel) => {
    const message = '删除后需要重新添加才能使用';
    const options = { message, destructive: true };
    // Anything but a confirmation ends here, before a request is made.
    if (!(await showCorvaneConfirmDialog(route, '删除', '删除地址？', options))) return;
    await removeAddress(providers, address.id);
    route.close();
  }, failureToast('地址删除失败，请稍后重试'));
  // Saving and deleting exclude each other: while either runs, both buttons lose their handlers,
  // the search entry ignores presses and the content is inert.
  const isBusy = save.isBusy || remove.isBusy;

  const search = async () => {
    place.beginSelection();
    // The city is the first one known of the device's last location, the chosen place and the
    // saved address.
    const found = await searchAddress(route, {
      title: '选择服务地址',
      initialSelection: chosen,
      city: lastLocation?.place?.city ?? chosen?.place?.city ?? address?.cityName,
      requireRegionCodes: true,
    });
    // Leaving the search without a result selects nothing.
    if (found) place.select(found);
  };

  // Until a place is chosen, the name falls back to the saved address, and for a new address to
  // nothing.
  const chosenName = chosen?.place ? nameOf(chosen.place) : address?.mapAddress;
  const region = regionsOf(
    chosen?.place ?? {
      province: address?.provinceName,
      city: address?.cityName,
      district: address?.districtName,
    },
  );
  // The location card prefers the device's place, while the fields below it show the chosen one.
  // The two can differ, for example after a search for another district.
  const device = lastLocation?.place;

  // The service address is validated by `chosen` and not by the text in its field, so a saved
  // `mapAddress` alone isn't enough to pass.
  return (
    <CorvanePage
      appBar={
        <SearchAppBar title={address ? '编辑地址' : '新增地址'}>
          <CorvaneAppBarSearchEntry
            width="100%"
            hintText="搜索小区、街道或地点"
            onTap={() => isBusy || void search()}
            testId="customerAddressSearchEntry"
          />
        </SearchAppBar>
      }
      bottomBar={
        <CorvaneBottomActionBar>
          <div className={styles.actions}>
            {address && (
              <CorvaneButton
                type="outlined"
                size="large"
                destructive
                label="删除地址"
                loading={remove.isBusy}
                onPressed={isBusy ? undefined : () => void remove.run(address)}
                className={styles.remove}
                testId="customerAddressDeleteButton"
              />
            )}
            <CorvaneButton
              size="large"
              label="保存地址"
              loading={save.isBusy}
              onPressed={isBusy ? undefined : () => void save.run()}
              className={styles.save}
              testId="customerAddressSaveButton"
            />
          </div>
        </CorvaneBottomActionBar>
      }
    >
      <div className={styles.content} inert={isBusy}>
        <CorvaneAddressLocationCard
          placeName={device ? displayNameOf(device) : chosenName}
          address={(device ? regionsOf(device) : region).join(' · ')}
          locating={isLocating}
          onRelocate={() => void place.locate()}
          hint={locationMessage}
        />
        <CorvaneForm form={form} className={styles.form}>
          <CorvaneSurfaceCard>
            <CorvaneDividedRows>
              <CorvanePickerField
                label="省市区"
                labelWidth={labelWidth}
                placeholder="请选择服务地址"
                value={region.join(' ')}
                onTap={askToSearch}
                testId="customerAddressRegionField"
              />
              <CorvaneFormInputCell
                label="服务地址"
                labelWidth={labelWidth}
                required
                readOnly
                hint="请搜索并选择地址"
                value={chosenName ?? ''}
                onTap={askToSearch}
                validator={() => (chosen ? undefined : '请使用当前位置或选择搜索结果')}
                testId="customerAddressCommunityField"
              />
              <CorvaneFormInputCell
                label="详细地址"
                labelWidth={labelWidth}
                required
                hint="请填写楼栋、单元、门牌号"
                textInputAction="next"
                value={details.doorplate}
                onChanged={(doorplate) => change({ doorplate })}
                validator={required('请输入详细地址')}
                testId="customerAddressDoorplateField"
              />
            </CorvaneDividedRows>
          </CorvaneSurfaceCard>
          <AddressContactCard details={details} onChanged={change} />
        </CorvaneForm>
      </div>
    </CorvanePage>
  );
}
