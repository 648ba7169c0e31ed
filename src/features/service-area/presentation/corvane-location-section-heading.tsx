/*
 * Renders a section title as a second-level heading with a location marker in front of it; the
 * icon is optional and handed on to the marker as it is.
 */
import type { IconName } from '#shared/ui/icons/icon-shapes.ts';
import { CorvaneLocationMarker } from '#shared/ui/location/corvane-location-marker.tsx';
import { CorvaneText } from '#shared/ui/text/corvane-text.tsx';
import styles from './corvane-location-section-heading.module.css';

interface CorvaneLocationSectionHeadingProps {
  title: string;
  icon?: IconName;
}

export const CorvaneLocationSectionHeading = ({ title, icon }: CorvaneLocationSectionHeadingProps) => (
  <CorvaneText as="h2" className={styles.heading}>
    <CorvaneLocationMarker size={32} icon={icon} />
    {title}
  </CorvaneText>
);
