/*
 * Shows one saved address as a card, either to pick it for a service or to manage it. `selectMode`
 * decides between the two: picking shows a selection indicator or a hint that the location is
 * missing, managing adds a row for the default address. The card holds no list state of its own;
 * pressing the summary goes to the caller, while the default is changed through the
 * `setDefaultAddress` command.
 */
import type { CustomerAddressModel } from '#api/customer-addresses-models.ts';
import { useProviders } from '#runtime/providers/index.ts';
import { unbrokenAddress } from '#shared/format/addresses.ts';
import { CorvaneButton } from '#shared/ui/buttons/corvane-button.tsx';
import { CorvanePressable } from '#shared/ui/buttons/corvane-pressable.tsx';
import { useAction } from '#shared/ui/buttons/use-action.ts';
import { CorvaneSelectionIndicator } from '#shared/ui/forms/corvane-selection-indicator.tsx';
import { CorvaneIcon } from '#shared/ui/icons/corvane-icon.tsx';
import { CorvaneDisclosureArrow } from '#shared/ui/surfaces/corvane-disclosure-arrow.tsx';
import { CorvaneInsetDivider } from '#shared/ui/surfaces/corvane-divider.tsx';
import { CorvaneSurfaceCard } from '#shared/ui/surfaces/corvane-surface-card.tsx';
import { CorvaneTag } from '#shared/ui/text/corvane-tag.tsx';
import { CorvaneText } from '#shared/ui/text/corvane-text.tsx';
import { setDefaultAddress } from '../application/customer-addresses.ts';
import { addressContact, addressLabelText, addressTitle } from '../domain/address-texts.ts';
import styles from './address-card.module.css';

interface AddressCardProps {
  address: CustomerAddressModel;
  /** One of the addresses is being changed: no other can be made the default meanwhile. */
  isChanging: boolean;
  /**
   * Called for an address without a location too, so the caller has to check `locationReady`
   * before it treats the press as a choice.
   */
  onTap: () => void;
  selectMode: boolean;
  /**
   * Has an effect only in `selectMode` and for an address that is `locationReady`; otherwise an
   * arrow stands in place of the indicator.
   */
  isSelected: boolean;
}

/**
 * An address without a label gets no tag at all, as `addressLabelText` would turn an empty label
 * into 家.
 */
export function AddressCard({ address, isChanging, onTap, selectMode, isSelected }: AddressCardProps) {
  return (
    <CorvaneSurfaceCard testId={`addressCard_${address.id}`}>
      <CorvanePressable className={styles.summary} onPressed={onTap}>
        {address.label && <CorvaneTag label={addressLabelText(address.label)} />}
        <span className={styles.texts}>
          <CorvaneText
            className={styles.title}
            maxLines={2}
            testId={selectMode ? 'serviceAddressTitle' : 'managementAddressTitle'}
          >
            {unbrokenAddress(addressTitle(address))}
          </CorvaneText>
          <CorvaneText
            variant="secondary"
            maxLines={2}
            testId={selectMode ? 'serviceAddressContact' : 'managementAddressContact'}
          >
            {addressContact(address)}
          </CorvaneText>
          {selectMode && !address.locationReady && (
            <CorvaneText variant="secondary" color="error">
              地址尚未定位，点击前往完善
            </CorvaneText>
          )}
        </span>
        {selectMode && address.locationReady ? (
          <CorvaneSelectionIndicator selected={isSelected} />
        ) : (
          <CorvaneDisclosureArrow />
        )}
      </CorvanePressable>
      {!selectMode && (
        <>
          <CorvaneInsetDivider indent={16} endIndent={16} />
          <div className={styles.actions}>
            <DefaultMark address={address} isChanging={isChanging} />
          </div>
        </>
      )}
    </CorvaneSurfaceCard>
  );
}

/**
 * Shows either the mark of the default address or the button that makes this one the default.
 */
function DefaultMark({ address, isChanging }: Pick<AddressCardProps, 'address' | 'isChanging'>) {
  const providers = useProviders();
  // Both hooks must run before the early return below. `isDefault` can change between renders of
  // the same card, and React needs the same hooks in the same order each time.
  const setDefault = useAction(() => setDefaultAddress(providers, address.id));
  if (address.isDefault) {
    return (
      <span className={styles.default}>
        <CorvaneIcon icon="success" size={16} />
        默认地址
      </span>
    );
  }
  // While another address is being changed the button stays visible but gets no handler, so a
  // press can't start a second change.
  return (
    <CorvaneButton
      type="text"
      size="small"
      label="设为默认"
      className={styles.setDefault}
      onPressed={isChanging ? undefined : () => void setDefault.run()}
      testId="addressSetDefaultButton"
    />
  );
}
