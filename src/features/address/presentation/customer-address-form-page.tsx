import { useEffect, useState } from 'react';
import type { CustomerAddressModel } from '#api/customer-addresses-models.ts';
import { errorText } from '#core/errors/error-text.ts';
import { isChineseMainlandMobileNumber } from '#core/input/number-rules.ts';
import { displayNameOf, regionsOf } from '#core/location/device-location-observation.ts';
import { deviceLocationServiceProvider } from '#core/location/device-location-service.ts';
import { useNavigator, useRoute, useStillHere } from '#runtime/navigation/index.ts';
import { useContainer, useValue } from '#runtime/providers/index.ts';
import { useStateOf } from '#runtime/state-holder.ts';
import { useOwn } from '#runtime/use-own.ts';
import { searchAddress } from '#shared/presentation/routes.ts';
import { SearchAppBar } from '#shared/presentation/search-app-bar.tsx';
import { CorvaneAppBarSearchEntry } from '#shared/ui/bars/corvane-app-bar-search-field.tsx';
import { CorvaneBottomActionBar } from '#shared/ui/bars/corvane-bottom-action-bar.tsx';
import { CorvanePage } from '#shared/ui/bars/corvane-page.tsx';
import { CorvaneButton } from '#shared/ui/buttons/corvane-button.tsx';
import { CorvanePressable } from '#shared/ui/buttons/corvane-pressable.tsx';
import { useAction } from '#shared/ui/buttons/use-action.ts';
import { showCorvaneConfirmDialog } from '#shared/ui/dialogs/show-corvane-confirm-dialog.tsx';
import { CorvaneForm } from '#shared/ui/forms/corvane-form.tsx';
import { CorvaneFormCell } from '#shared/ui/forms/corvane-form-cell.tsx';
import { CorvaneFormInputCell } from '#shared/ui/forms/corvane-form-input-cell.tsx';
import { CorvaneSelectionIndicator } from '#shared/ui/forms/corvane-selection-indicator.tsx';
import { useCorvaneForm } from '#shared/ui/forms/use-corvane-form.ts';
import { CorvaneAddressLocationCard } from '#shared/ui/location/corvane-address-location-card.tsx';
import { CorvanePickerField } from '#shared/ui/pickers/corvane-picker-field.tsx';
import { CorvaneSelectableTag } from '#shared/ui/states/corvane-tag.tsx';
import { CorvaneDividedRows } from '#shared/ui/surfaces/corvane-divided-rows.tsx';
import { CorvaneSurfaceCard } from '#shared/ui/surfaces/corvane-surface-card.tsx';
import { useCompactLayout } from '#shared/ui/theme/use-compact-layout.ts';
import { CorvaneToast } from '#shared/ui/toast/corvane-toast.ts';
import { AddressForm, nameOf } from '../application/address-form.ts';
import { customerAddressesProvider } from '../application/customer-addresses-controller.ts';
import {
  type AddressLabel,
  addressLabels,
  type ContactGender,
  contactGenders,
} from '../domain/address-texts.ts';
import styles from './customer-address-form-page.module.css';

/** Leaves room for the hints on a narrow phone. */
const labelWidth = 80;

const askToSearch = () => CorvaneToast.show('请点击上方搜索框，搜索并选择地址');
const required = (message: string) => (text: string) => (text.trim() ? undefined : message);
const phoneError = (text: string) =>
  isChineseMainlandMobileNumber(text.trim()) ? undefined : '请输入11位有效手机号';

/** Makes a new address, or changes one. */
export function CustomerAddressFormPage({ address }: { address?: CustomerAddressModel | undefined }) {
  const navigator = useNavigator();
  const route = useRoute();
  const isStillHere = useStillHere();
  const container = useContainer();
  const form = useCorvaneForm();
  const place = useOwn(() => new AddressForm(container.read(deviceLocationServiceProvider), address));
  const { chosen, lastLocation, isLocating, locationMessage } = useStateOf(place);
  // The list makes the change, so it must be there for as long as the form is.
  useValue(customerAddressesProvider, () => undefined);

  const [doorplate, setDoorplate] = useState(address?.doorplate ?? '');
  const [contactName, setContactName] = useState(address?.contactName ?? '');
  const [contactPhone, setContactPhone] = useState(address?.contactPhone ?? '');
  const [contactGender, setContactGender] = useState<ContactGender>(
    address?.contactGender === 'FEMALE' ? 'FEMALE' : 'MALE',
  );
  const [label, setLabel] = useState(address?.label ?? null);

  useEffect(() => {
    if (!address) void place.locate();
  }, [address, place]);

  const finish = (isDone: boolean, otherwise: string) => {
    if (isDone) route.close();
    else if (isStillHere()) {
      CorvaneToast.show(errorText(container.read(customerAddressesProvider).error, otherwise));
    }
  };

  const save = useAction(async () => {
    if (!form.validate()) return;
    const body = place.bodyWith({ doorplate, contactName, contactPhone, contactGender, label });
    if (!body) return;
    const isSaved = await container.notifier(customerAddressesProvider).save(body, address?.id);
    finish(isSaved, '地址保存失败，请稍后重试');
  });

  const remove = useAction(async (address: CustomerAddressModel) => {
    const message = '删除后需要重新添加才能使用';
    const options = { message, destructive: true };
    if (!(await showCorvaneConfirmDialog(navigator, '删除', '删除地址？', options))) return;
    if (!isStillHere()) return;
    const isRemoved = await container.notifier(customerAddressesProvider).remove(address.id);
    finish(isRemoved, '地址删除失败，请稍后重试');
  });
  const isBusy = save.isBusy || remove.isBusy;

  const search = async () => {
    place.beginSelection();
    const found = await searchAddress(navigator, {
      title: '选择服务地址',
      initialSelection: chosen,
      city: lastLocation?.place?.city ?? chosen?.place?.city ?? address?.cityName,
      requireRegionCodes: true,
    });
    if (found) place.select(found);
  };

  const chosenName = chosen?.place ? nameOf(chosen.place) : address?.mapAddress;
  const region = regionsOf(
    chosen?.place ?? {
      province: address?.provinceName,
      city: address?.cityName,
      district: address?.districtName,
    },
  );
  const device = lastLocation?.place;

  // On a narrow phone there is no room for them beside a name.
  const [content, isCompact] = useCompactLayout({ minWidth: 344 });
  const genderChoice = <GenderChoice value={contactGender} onChanged={setContactGender} />;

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
      <div ref={content} className={styles.content} inert={isBusy}>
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
                value={doorplate}
                onChanged={setDoorplate}
                validator={required('请输入详细地址')}
                testId="customerAddressDoorplateField"
              />
            </CorvaneDividedRows>
          </CorvaneSurfaceCard>
          <CorvaneSurfaceCard>
            <CorvaneDividedRows>
              <CorvaneFormInputCell
                label="联系人"
                labelWidth={labelWidth}
                required
                hint="请输入联系人"
                textInputAction="next"
                value={contactName}
                onChanged={setContactName}
                validator={required('请输入联系人')}
                trailing={!isCompact && genderChoice}
                testId="customerAddressContactField"
              />
              {isCompact && (
                <CorvaneFormCell label="称呼" labelWidth={labelWidth}>
                  {genderChoice}
                </CorvaneFormCell>
              )}
              <CorvaneFormInputCell
                label="手机号"
                labelWidth={labelWidth}
                hint="请输入手机号"
                keyboardType="phone"
                value={contactPhone}
                onChanged={setContactPhone}
                validator={phoneError}
                testId="customerAddressPhoneField"
              />
              <CorvaneFormCell label="标签" labelWidth={labelWidth}>
                <div className={styles.labels}>
                  {(Object.keys(addressLabels) as AddressLabel[]).map((name) => (
                    <CorvaneSelectableTag
                      key={name}
                      dense
                      label={addressLabels[name]}
                      selected={label === name}
                      onSelected={(isSelected) => setLabel(isSelected ? name : null)}
                    />
                  ))}
                </div>
              </CorvaneFormCell>
            </CorvaneDividedRows>
          </CorvaneSurfaceCard>
        </CorvaneForm>
      </div>
    </CorvanePage>
  );
}

interface GenderChoiceProps {
  value: ContactGender;
  onChanged: (gender: ContactGender) => void;
}

const GenderChoice = ({ value, onChanged }: GenderChoiceProps) => (
  <div className={styles.genders} role="radiogroup" aria-label="称呼">
    {(Object.keys(contactGenders) as ContactGender[]).map((gender) => (
      <CorvanePressable
        key={gender}
        className={styles.gender}
        role="radio"
        aria-checked={gender === value}
        onPressed={() => onChanged(gender)}
      >
        <CorvaneSelectionIndicator size={18} selected={gender === value} />
        {contactGenders[gender]}
      </CorvanePressable>
    ))}
  </div>
);
