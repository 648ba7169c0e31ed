/*
 * Shows the result of the latest location check above the address of the service, with a button to
 * check again. The card keeps no state: `textsOf` turns the check, its error and the locating flag
 * into a title and a subtitle, and the caller runs the new check through `onRelocate`. A result
 * that is already there outlives a later failure, so the technician keeps seeing the last known
 * distance.
 */
import { displayAddress, type FulfillmentOrderModel } from '#api/fulfillment-order-models.ts';
import type { WorkerLocationCheck } from '#features/orders/providers.ts';
import { unbrokenAddress } from '#shared/format/addresses.ts';
import { placeDistanceText } from '#shared/format/distances.ts';
import { CorvaneButton } from '#shared/ui/buttons/corvane-button.tsx';
import { CorvaneIcon } from '#shared/ui/icons/corvane-icon.tsx';
import { CorvaneInsetDivider } from '#shared/ui/surfaces/corvane-divider.tsx';
import { CorvaneSurfaceCard } from '#shared/ui/surfaces/corvane-surface-card.tsx';
import { CorvaneText } from '#shared/ui/text/corvane-text.tsx';
import { CorvaneFulfillmentIcon } from '../corvane-fulfillment-icon.tsx';
import styles from './arrival-location-status-card.module.css';
import { workerOrderFailureText } from './worker-order-failure.ts';

interface ArrivalLocationStatusCardProps {
  order: FulfillmentOrderModel;
  location: WorkerLocationCheck;
  onRelocate: (() => void) | undefined;
}

/** How far from the door the technician seems to be. */
export function ArrivalLocationStatusCard({ order, location, onRelocate }: ArrivalLocationStatusCardProps) {
  const { title, subtitle } = textsOf(location);
  // Drives the button alone; while an earlier result is being renewed, the texts above stay as
  // they were.
  const { locating } = location;
  return (
    <CorvaneSurfaceCard padding={16} testId="arrival-location-status">
      <div className={styles.status}>
        <CorvaneFulfillmentIcon name="location" highlighted size={44} />
        <div className={styles.texts} aria-live="polite">
          <CorvaneText as="h2" variant="itemTitle" className={styles.title}>
            {title}
          </CorvaneText>
          <CorvaneText as="p" variant="secondary">
            {subtitle}
          </CorvaneText>
        </div>
        <CorvaneButton
          type="outlined"
          size="small"
          icon="refresh"
          label={locating ? '定位中…' : '重新定位'}
          loading={locating}
          onPressed={onRelocate}
          className={styles.relocate}
          testId="arrival-location-refresh"
        />
      </div>
      <CorvaneInsetDivider verticalPadding={12} />
      <div className={styles.address}>
        <CorvaneIcon icon="location" size={16} color="onSurfaceVariant" />
        <CorvaneText variant="body">服务地址：{unbrokenAddress(displayAddress(order.address))}</CorvaneText>
      </div>
    </CorvaneSurfaceCard>
  );
}

/**
 * The order of the branches matters: a result comes before an error, and an error before the
 * locating flag.
 */
function textsOf({ check, error, locating }: WorkerLocationCheck) {
  if (check) {
    // Either false or the warning text, so that `||` below falls through to the distance when
    // nothing failed. With a result in range and a later error, the title still says that the
    // technician has arrived while the subtitle warns that the distance is from the time before.
    const isOld = error !== undefined && '重新检测失败，当前显示上次距离结果';
    const distance = `距服务地址约 ${placeDistanceText(check.distanceMeters, { gap: ' ' })}`;
    return check.withinRange
      ? { title: '已进入服务范围', subtitle: isOld || `${distance}，可确认到达` }
      : { title: '距离服务地址较远', subtitle: isOld || distance };
  }
  // Reached without any earlier result, so the reason for the failure is all there is to show.
  if (error !== undefined) return { title: '位置暂未同步', subtitle: workerOrderFailureText(error) };
  return locating
    ? { title: '正在校验到达位置', subtitle: '正在核对与服务地址的距离，请稍候' }
    : { title: '准备校验到达位置', subtitle: '核对到达位置后，拍照留存现场凭证' };
}
