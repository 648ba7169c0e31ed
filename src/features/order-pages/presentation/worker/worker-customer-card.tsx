/*
 * Shows a technician who the customer is, with the chat and the phone as ways to reach them. What
 * appears depends on the order: rules from the orders' domain decide whether the phone is shown
 * and which number can be dialled. An order still waiting to be accepted gets a note that the full
 * address and contact details come later.
 */
import type { FulfillmentOrderModel } from '#api/fulfillment-order-models.ts';
import { orderContactPhoneVisible, workerOrderCustomerPhone } from '#features/orders/domain/order-contact.ts';
import { useDialler } from '#shared/presentation/phone-apps.ts';
import { CorvaneButton } from '#shared/ui/buttons/corvane-button.tsx';
import { CorvaneCachedImage } from '#shared/ui/images/corvane-cached-image.tsx';
import {
  CorvaneOrderDetailGroup,
  CorvaneOrderDetailRow,
  CorvaneStackingRows,
} from '#shared/ui/orders/corvane-order-detail.tsx';
import { CorvaneText } from '#shared/ui/text/corvane-text.tsx';
import styles from './worker-customer-card.module.css';

interface WorkerCustomerCardProps {
  order: FulfillmentOrderModel;
  /**
   * `undefined` leaves the chat button out altogether, and doesn't merely disable it.
   */
  onChat: (() => void) | undefined;
}

/** Whom a visit is for, and how to reach them. */
export function WorkerCustomerCard({ order, onChat }: WorkerCustomerCardProps) {
  const call = useDialler();
  const { customer, address, status } = order;
  // Separate from the number on display, which is `address.contactPhone`. The row can therefore be
  // visible without being pressable, when there is nothing to dial.
  const phone = workerOrderCustomerPhone(order);
  const { contactName } = address;
  // The name falls back from the customer's display name to the contact's, then to “客户”; an empty
  // string counts as missing. The contact gets a row of its own when a customer is known and the
  // names differ: “A” and “B” give both, “A” and “A” just the heading. Without a customer the
  // contact is already the heading, so the row would repeat it.
  return (
    <CorvaneOrderDetailGroup title="客户信息">
      <CorvaneStackingRows>
        <div className={styles.customer}>
          <CorvaneCachedImage
            url={customer?.avatarUrl}
            width={44}
            height={44}
            shape="circle"
            backgroundColor="primaryContainer"
            fallbackIcon="person"
          />
          <CorvaneText variant="itemTitle" maxLines={2} className={styles.name}>
            {customer?.displayName || contactName || '客户'}
          </CorvaneText>
          {onChat && <CorvaneButton type="outlined" size="compact" label="咨询" onPressed={onChat} />}
        </div>
        {customer && contactName && contactName !== customer.displayName && (
          <CorvaneOrderDetailRow label="联系人" value={contactName} />
        )}
        {orderContactPhoneVisible(order) && (
          <CorvaneOrderDetailRow
            label="联系电话"
            value={address.contactPhone}
            actionIcon="phone"
            semanticLabel="拨打客户电话"
            onTap={phone ? () => void call(phone) : undefined}
          />
        )}
        {status === 'PENDING_WORKER_ACCEPTANCE' && (
          <CorvaneText as="p" variant="secondary" className={styles.note}>
            接单后才会显示完整门牌和联系方式
          </CorvaneText>
        )}
      </CorvaneStackingRows>
    </CorvaneOrderDetailGroup>
  );
}
