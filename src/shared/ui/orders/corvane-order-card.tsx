import { clsx } from 'clsx';
import { type ReactNode, useId } from 'react';
import { unbrokenAddress } from '../../format/addresses.ts';
import { CorvanePressable } from '../buttons/corvane-pressable.tsx';
import { CorvaneIcon } from '../icons/corvane-icon.tsx';
import type { IconName } from '../icons/icon-shapes.ts';
import { CorvaneCachedImage } from '../images/corvane-cached-image.tsx';
import { CorvaneStatusText } from '../status/corvane-status-text.tsx';
import type { CorvaneStatusTone } from '../status/status-tone.ts';
import { CorvaneDisclosureArrow } from '../surfaces/corvane-disclosure-arrow.tsx';
import { CorvaneDashedDivider } from '../surfaces/corvane-divider.tsx';
import { CorvaneSurfaceCard } from '../surfaces/corvane-surface-card.tsx';
import { CorvaneFacts } from '../text/corvane-facts.tsx';
import { CorvanePriceText } from '../text/corvane-price-text.tsx';
import { CorvaneText } from '../text/corvane-text.tsx';
import { FitWidth } from '../text/fit-width.tsx';
import { useCompactLayout } from '../theme/use-compact-layout.ts';
import {
  CorvaneOrderAfterSaleSummary,
  type CorvaneOrderAfterSaleSummaryData,
} from './corvane-order-after-sale-summary.tsx';
import styles from './corvane-order-card.module.css';

/** Whom an order is with: the technician for its customer, the customer for its technician. */
export interface CorvaneOrderParty {
  readonly name: string;
  readonly avatarUrl?: string | undefined;
  readonly onTap?: (() => void) | undefined;
}

interface CorvaneOrderCardProps {
  party: CorvaneOrderParty;
  statusLabel: string;
  statusTone: CorvaneStatusTone;
  /** What runs beside the status: see `buildOrderCardStatusTimer`. */
  statusTrailing?: ReactNode;
  serviceName: string;
  serviceImageUrl?: string | undefined;
  quantity: number;
  /** `3月7日 09:05 · 120分钟` */
  appointmentText: string;
  addressText: string;
  amountLabel: string;
  amountCents: number;
  /** Opens the order, by a tap on anything that has no purpose of its own. */
  onTap?: (() => void) | undefined;
  afterSaleSummary?: CorvaneOrderAfterSaleSummaryData | undefined;
  onAfterSaleTap?: (() => void) | undefined;
  /** Where the technician is on the way. */
  liveLocation?: ReactNode;
  /** Buttons. Those left out by a condition leave no empty row behind. */
  actions?: readonly ReactNode[];
}

/** One order in a list, for customers and technicians alike. */
export function CorvaneOrderCard({
  party,
  statusLabel,
  statusTone,
  statusTrailing,
  serviceName,
  serviceImageUrl,
  quantity,
  appointmentText,
  addressText,
  amountLabel,
  amountCents,
  onTap,
  afterSaleSummary,
  onAfterSaleTap,
  liveLocation,
  actions = [],
}: CorvaneOrderCardProps) {
  const [header, isCompact] = useCompactLayout();
  const serviceId = useId();
  const buttons = actions.filter(Boolean);
  return (
    <CorvaneSurfaceCard radius={16}>
      <div ref={header} className={clsx(styles.header, isCompact && styles.stacked)}>
        <Party {...party} />
        <CorvaneStatusText
          text={statusLabel}
          tone={statusTone}
          trailing={statusTrailing}
          className={styles.status}
        />
      </div>
      <div className={styles.details}>
        {onTap && (
          <CorvanePressable
            className={styles.ground}
            onPressed={onTap}
            aria-labelledby={serviceId}
            testId="order-details-tap-region"
          />
        )}
        <div className={styles.content}>
          {liveLocation}
          <div className={styles.service}>
            <CorvaneCachedImage
              url={serviceImageUrl}
              width={60}
              height={60}
              borderRadius={8}
              backgroundColor="primaryContainer"
              label={`${serviceName}服务图片`}
            />
            <div className={styles.serviceText}>
              <span id={serviceId}>
                <CorvaneText className={styles.serviceName} maxLines={2}>
                  {serviceName}
                </CorvaneText>
              </span>
              <span className={styles.quantity}>×{quantity}</span>
            </div>
          </div>
          <div className={styles.appointment}>
            <AppointmentRow icon="clock" emphasized>
              <CorvaneFacts text={appointmentText} />
            </AppointmentRow>
            <AppointmentRow icon="location">
              <CorvaneText maxLines={2}>{unbrokenAddress(addressText)}</CorvaneText>
            </AppointmentRow>
          </div>
          {afterSaleSummary && (
            <CorvaneOrderAfterSaleSummary summary={afterSaleSummary} onTap={onAfterSaleTap} />
          )}
          <div className={styles.amount}>
            <CorvaneText maxLines={1}>{amountLabel}</CorvaneText>
            <FitWidth align="end">
              <CorvanePriceText amountCents={amountCents} size="compact" trimTrailingZeros />
            </FitWidth>
          </div>
        </div>
      </div>
      {buttons.length > 0 && (
        <div className={styles.actionRegion}>
          <CorvaneDashedDivider />
          <div className={styles.actions}>{buttons}</div>
        </div>
      )}
    </CorvaneSurfaceCard>
  );
}

function Party({ name, avatarUrl, onTap }: CorvaneOrderParty) {
  const content = (
    <>
      <CorvaneCachedImage
        url={avatarUrl}
        width={32}
        height={32}
        shape="circle"
        backgroundColor="primaryContainer"
        fallbackIcon="person"
      />
      <CorvaneText className={styles.partyName} maxLines={1}>
        {name}
      </CorvaneText>
    </>
  );
  if (!onTap) return <div className={styles.party}>{content}</div>;
  return (
    <CorvanePressable className={styles.party} onPressed={onTap}>
      {content}
      <CorvaneDisclosureArrow size={18} />
    </CorvanePressable>
  );
}

function AppointmentRow({
  icon,
  children,
  emphasized = false,
}: {
  icon: IconName;
  children: ReactNode;
  emphasized?: boolean;
}) {
  return (
    <div className={clsx(styles.appointmentRow, emphasized && styles.emphasized)}>
      <CorvaneIcon icon={icon} size={16} color="onSurfaceVariant" />
      {children}
    </div>
  );
}
