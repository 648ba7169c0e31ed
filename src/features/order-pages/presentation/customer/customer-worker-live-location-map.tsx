/*
 * Shows the age of the technician's last known position and its straight-line distance from the
 * place of the visit. Both props may be missing: without a position the title says that it is
 * being fetched, and without either one the distance gives way to a waiting text. The age is
 * worked out from the server's time, so it goes on growing while no new position arrives.
 */
import type { FulfillmentOrderLiveLocationModel } from '#api/fulfillment-order-models.ts';
import { DistanceCalculator } from '#core/location/distance-calculator.ts';
import type { GeoPoint } from '#core/location/geo-point.ts';
import { useValue } from '#runtime/providers/index.ts';
import { serverTimeProvider } from '#shared/application/server-time.ts';
import { placeDistanceText } from '#shared/format/distances.ts';
import { CorvaneIcon } from '#shared/ui/icons/corvane-icon.tsx';
import { CorvaneText } from '#shared/ui/text/corvane-text.tsx';
import styles from './customer-worker-live-location-map.module.css';

interface CustomerWorkerLiveLocationMapProps {
  location?: FulfillmentOrderLiveLocationModel | undefined;
  /** Where the visit takes place. */
  destination?: GeoPoint | undefined;
}

/** How far away the technician is who is on the way. */
export function CustomerWorkerLiveLocationMap({ location, destination }: CustomerWorkerLiveLocationMapProps) {
  // Selects the finished text instead of the time itself, since the panel needs no more than that.
  // It is undefined without a location, and the title then doesn't use it.
  const freshness = useValue(
    serverTimeProvider,
    (now) => location && freshnessText(location.acquiredAt, now),
  );
  return (
    <div className={styles.panel} data-testid="order-live-location">
      <span className={styles.pin}>
        <CorvaneIcon icon="location" size={26} />
      </span>
      <div className={styles.texts}>
        <CorvaneText as="div" className={styles.title}>
          {location ? `技师位置 · ${freshness}` : '正在获取技师位置'}
        </CorvaneText>
        <CorvaneText as="div" className={styles.distance}>
          {location && destination
            ? `距您直线距离${placeDistanceText(DistanceCalculator.between(location, destination), { unit: '千米' })}`
            : '技师出发后将更新位置'}
        </CorvaneText>
      </div>
    </div>
  );
}

function freshnessText(acquiredAt: Date, now: Date) {
  // Whole minutes, rounded down: 45 seconds give 0 and read as just updated, 90 seconds give 1,
  // and from 60 minutes on the text only warns of a delay. A position stamped slightly ahead of
  // the clock gives a negative number and also counts as just updated.
  const minutes = Math.floor((now.getTime() - acquiredAt.getTime()) / 60_000);
  if (minutes < 1) return '刚刚更新';
  return minutes < 60 ? `${minutes}分钟前` : '更新可能延迟';
}
