import type { ComponentProps } from 'react';
import { CorvaneText } from '#shared/ui/text/corvane-text.tsx';
import { CorvaneFulfillmentIcon } from '../corvane-fulfillment-icon.tsx';
import styles from './fulfillment-section-title.module.css';

interface FulfillmentSectionTitleProps {
  icon?: ComponentProps<typeof CorvaneFulfillmentIcon>['name'];
  title: string;
  /** Follows the title in a lighter tone. */
  suffix?: string;
  /** Stands at the end: how many photos there are. */
  trailing?: string;
}

/** Heads a card of a form that a technician fills in on site. */
export const FulfillmentSectionTitle = ({ icon, title, suffix, trailing }: FulfillmentSectionTitleProps) => (
  <div className={styles.heading}>
    {icon && <CorvaneFulfillmentIcon name={icon} size={22} />}
    <CorvaneText as="h2" className={styles.title}>
      {title}
      {suffix && <span className={styles.suffix}>{suffix}</span>}
    </CorvaneText>
    {trailing && <CorvaneText variant="secondary">{trailing}</CorvaneText>}
  </div>
);
