import { clsx } from 'clsx';
import type { ReactNode } from 'react';
import type { NearbyPlace } from '#api/location-models.ts';
import { placeDistanceText } from '#shared/format/distances.ts';
import { CorvanePressable } from '#shared/ui/buttons/corvane-pressable.tsx';
import { CorvaneSelectionIndicator } from '#shared/ui/forms/corvane-selection-indicator.tsx';
import { CorvaneLocationMarker } from '#shared/ui/location/corvane-location-marker.tsx';
import { CorvaneText } from '#shared/ui/text/corvane-text.tsx';
import { unbrokenAddress } from '../format/addresses.ts';
import styles from './place-choice.module.css';

/** Places of which one can be picked. */
export const PlaceChoices = ({ label, children }: { label: string; children: ReactNode }) => (
  <div className={styles.choices} role="radiogroup" aria-label={label}>
    {children}
  </div>
);

interface PlaceChoiceProps {
  place: Pick<NearbyPlace, 'name' | 'formattedAddress'>;
  isSelected: boolean;
  onTap: () => void;
  showMarker?: boolean;
  /** The straight line to it. */
  distanceMeters?: number | undefined;
  testId?: string;
}

export function PlaceChoice({
  place: { name, formattedAddress },
  isSelected,
  onTap,
  showMarker = false,
  distanceMeters,
  testId,
}: PlaceChoiceProps) {
  const distance = distanceMeters === undefined ? undefined : placeDistanceText(distanceMeters);
  return (
    <CorvanePressable
      className={clsx(styles.choice, isSelected && styles.selected)}
      onPressed={onTap}
      role="radio"
      aria-checked={isSelected}
      testId={testId}
    >
      {showMarker && <CorvaneLocationMarker size={40} rounded />}
      <span className={styles.texts}>
        <CorvaneText className={styles.name}>{name}</CorvaneText>
        {formattedAddress && (
          <CorvaneText variant="secondary" maxLines={2}>
            {unbrokenAddress(formattedAddress)}
          </CorvaneText>
        )}
      </span>
      {distance && (
        <CorvaneText variant="secondary" semanticsLabel={`直线距离${distance}`} className={styles.distance}>
          {distance}
        </CorvaneText>
      )}
      <CorvaneSelectionIndicator selected={isSelected} />
    </CorvanePressable>
  );
}
