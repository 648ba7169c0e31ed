import { clsx } from 'clsx';
import type { CSSProperties } from 'react';
import map from '#assets/images/address-location-card-background.svg';
import { unbrokenAddress } from '../../format/addresses.ts';
import { CorvaneButton } from '../buttons/corvane-button.tsx';
import { CorvaneFacts } from '../text/corvane-facts.tsx';
import { CorvaneText } from '../text/corvane-text.tsx';
import { useCompactLayout } from '../theme/use-compact-layout.ts';
import styles from './corvane-address-location-card.module.css';
import { CorvaneLocationMarker } from './corvane-location-marker.tsx';

interface CorvaneAddressLocationCardProps {
  /** Without one, no place has been chosen yet. */
  placeName: string | undefined;
  address?: string;
  /** While the device looks for where it is. */
  locating?: boolean;
  onRelocate?: (() => void) | undefined;
  /** What else to know about the place. */
  hint?: string | undefined;
}

/** The place that was picked for an address, and a button to find the device's place again. */
export function CorvaneAddressLocationCard({
  placeName = '尚未选择地点',
  address,
  locating = false,
  onRelocate,
  hint,
}: CorvaneAddressLocationCardProps) {
  const [summary, isCompact] = useCompactLayout({ minWidth: 290, maxTextScale: 1.2 });
  return (
    <div className={styles.card} style={{ '--map': `url("${map}")` } as CSSProperties}>
      <div ref={summary} className={clsx(styles.summary, isCompact && styles.compact)}>
        <div className={styles.place}>
          <CorvaneLocationMarker size={36} rounded />
          <div className={styles.texts}>
            <CorvaneText as="h2" className={styles.name} testId="locationSummaryName">
              {locating ? '正在定位…' : unbrokenAddress(placeName)}
            </CorvaneText>
            {!locating && address && (
              <CorvaneText className={clsx(styles.detail, styles.address)}>
                <CorvaneFacts text={address} />
              </CorvaneText>
            )}
          </div>
        </div>
        <CorvaneButton
          label="重新定位"
          icon="relocate"
          size="medium"
          className={styles.relocate}
          loading={locating}
          onPressed={onRelocate}
          testId="locationRelocateButton"
        />
      </div>
      {hint && <CorvaneText className={styles.detail}>{hint}</CorvaneText>}
    </div>
  );
}
