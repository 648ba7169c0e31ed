import type { IconName } from '../icons/icon-shapes.ts';
import { CorvaneText } from '../text/corvane-text.tsx';
import { CorvaneLocationMarker } from './corvane-location-marker.tsx';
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
