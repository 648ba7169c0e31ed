/*
 * Draws the address of the booking as one pressable row with three looks: a progress bar, the
 * chosen address, or a prompt to choose one. Loading wins over an address that is already there,
 * and it also takes away the press handler and the arrow, so the row leads nowhere until loading
 * ends. A text scale above 1.3 adds a class of its own to the row.
 */
import { clsx } from 'clsx';
import { type CustomerAddressModel, fullAddress } from '#api/customer-addresses-models.ts';
import { unbrokenAddress } from '#shared/format/addresses.ts';
import { CorvanePressable } from '#shared/ui/buttons/corvane-pressable.tsx';
import { CorvaneLinearProgress } from '#shared/ui/states/corvane-progress.tsx';
import { CorvaneDisclosureArrow } from '#shared/ui/surfaces/corvane-disclosure-arrow.tsx';
import { CorvaneTag } from '#shared/ui/text/corvane-tag.tsx';
import { CorvaneText } from '#shared/ui/text/corvane-text.tsx';
import { useTextScale } from '#shared/ui/theme/text-scale.tsx';
import styles from './booking-address-section.module.css';

interface BookingAddressSectionProps {
  /**
   * Undefined while nothing is chosen; the row then shows the prompt and can still be tapped.
   */
  address: CustomerAddressModel | undefined;
  isLoading: boolean;
  onTap: () => void;
}

/** Where the technician is to come; it stays above what scrolls. */
export const BookingAddressSection = ({ address, isLoading, onTap }: BookingAddressSectionProps) => (
  <CorvanePressable
    className={clsx(styles.section, useTextScale() > 1.3 && styles.scrolling)}
    onPressed={isLoading ? undefined : onTap}
    testId="bookingFixedAddressArea"
  >
    <span className={styles.texts}>
      <CorvaneText className={styles.caption}>服务地址</CorvaneText>
      {isLoading ? <CorvaneLinearProgress /> : address ? <Address address={address} /> : <NoAddress />}
    </span>
    {!isLoading && <CorvaneDisclosureArrow />}
  </CorvanePressable>
);

const NoAddress = () => (
  <>
    <CorvaneText className={styles.address}>请选择服务地址</CorvaneText>
    <CorvaneText className={styles.contact}>添加地址后即可确认服务范围</CorvaneText>
  </>
);

/**
 * An address without a ready location is still shown in full, with the error line below it.
 * Nothing here stops the customer from going on with it.
 */
function Address({ address }: { address: CustomerAddressModel }) {
  const { contactName, contactPhoneMasked } = address;
  return (
    <>
      <CorvaneText className={styles.address} maxLines={2}>
        {unbrokenAddress(fullAddress(address))}
      </CorvaneText>
      <span className={styles.contact}>
        {address.isDefault && <CorvaneTag label="默认" tone="warning" />}
        <CorvaneText maxLines={1}>{`${contactName}  ${contactPhoneMasked}`}</CorvaneText>
      </span>
      {!address.locationReady && (
        <CorvaneText className={styles.contact} color="error">
          地址尚未定位，请先完善准确位置
        </CorvaneText>
      )}
    </>
  );
}
