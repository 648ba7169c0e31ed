/*
 * Tells how the technician's position compares with the service address, as a badge, a distance
 * and a button to check again. Unlike a finished check, one that is running or has failed hides
 * the distance, and `waitingText` fills its place. `badgeOf` reads the same three fields in the
 * same order of precedence, which keeps badge and text in step.
 */
import type { WorkerLocationCheck } from '#features/orders/providers.ts';
import { placeDistanceText } from '#shared/format/distances.ts';
import { CorvaneButton } from '#shared/ui/buttons/corvane-button.tsx';
import { CorvaneStatusBadge } from '#shared/ui/status/corvane-status-badge.tsx';
import type { CorvaneStatusTone } from '#shared/ui/status/status-tone.ts';
import { CorvaneSurfaceCard } from '#shared/ui/surfaces/corvane-surface-card.tsx';
import { CorvaneText } from '#shared/ui/text/corvane-text.tsx';
import styles from './incident-location-card.module.css';
import { workerOrderFailureText } from './worker-order-failure.ts';

interface IncidentLocationCardProps {
  location: WorkerLocationCheck;
  onRelocate: (() => void) | undefined;
}

/** Whether the technician waits where the customer should be. */
export function IncidentLocationCard({ location, onRelocate }: IncidentLocationCardProps) {
  const { check, error, locating } = location;
  // An earlier result may still be in `check` during a new attempt or after a failed one; it is
  // dropped here so that no outdated distance is shown. The hint about imprecise positions relies
  // on this too: once locating is over, it appears for a missing result just as for one out of
  // range.
  const shown = locating || error !== undefined ? undefined : check;
  const badge = badgeOf(location);
  return (
    <CorvaneSurfaceCard padding={16} className={styles.card} testId="incident-location-status">
      <div className={styles.row}>
        <CorvaneText as="h2" variant="itemTitle">
          位置校验
        </CorvaneText>
        <CorvaneStatusBadge text={badge.text} tone={badge.tone} />
      </div>
      {shown ? (
        <div className={styles.row}>
          <CorvaneText variant="body">
            距服务地址 <strong>{placeDistanceText(shown.distanceMeters, { gap: ' ' })}</strong>
          </CorvaneText>
          <CorvaneText variant="secondary">校验范围 {shown.allowedRadiusMeters} 米</CorvaneText>
        </div>
      ) : (
        <CorvaneText variant="body">{waitingText(location)}</CorvaneText>
      )}
      {!locating && !shown?.withinRange && (
        <CorvaneText variant="secondary">定位可能有偏差，不影响提交平台核验。</CorvaneText>
      )}
      <CorvaneButton
        type="outlined"
        label={locating ? '校验中' : '重新校验'}
        loading={locating}
        onPressed={onRelocate}
        testId="incident-location-refresh"
      />
    </CorvaneSurfaceCard>
  );
}

function badgeOf({ check, error, locating }: WorkerLocationCheck): { text: string; tone: CorvaneStatusTone } {
  // Comes first, so an error left from the last attempt doesn't show while a new one runs.
  if (locating) return { text: '校验中', tone: 'neutral' };
  if (!check || error !== undefined) return { text: '待确认', tone: 'warning' };
  // Trusts the verdict that came with the check; the distance and the radius on the card are for
  // reading and aren't compared here.
  return check.withinRange ? { text: '范围内', tone: 'success' } : { text: '距离较远', tone: 'warning' };
}

/**
 * Used when there is no distance to show. Past the first line, no error means that no check has
 * been made yet, hence the request to start one.
 */
function waitingText({ error, locating }: WorkerLocationCheck) {
  if (locating) return '正在校验服务位置';
  return error === undefined ? '请重新校验当前位置' : workerOrderFailureText(error);
}
