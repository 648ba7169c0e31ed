/*
 * Presents the service code in separate slots on a card, with room beneath for whatever the caller
 * adds. The number of slots comes from the verification and not from the length of the code, so
 * the two are handed on separately.
 */
import type { ReactNode } from 'react';
import type { FulfillmentOrderServiceStartVerificationModel } from '#api/fulfillment-order-models.ts';
import { CorvaneCodeSlots } from '#shared/ui/forms/corvane-code-slots.tsx';
import { CorvaneSurfaceCard } from '#shared/ui/surfaces/corvane-surface-card.tsx';
import { CorvaneText } from '#shared/ui/text/corvane-text.tsx';
import { FitWidth } from '#shared/ui/text/fit-width.tsx';
import styles from './service-start-code-panel.module.css';

interface ServiceStartCodePanelProps {
  verification: FulfillmentOrderServiceStartVerificationModel;
  /** Below the code. */
  children?: ReactNode;
  /**
   * Marks the outer element, which includes the children. The card inside has a fixed id of its
   * own, so tests can find the code whatever the caller passes here.
   */
  testId?: string;
}

/** The code that the customer tells the technician, who can't begin without it. */
export const ServiceStartCodePanel = ({ verification, children, testId }: ServiceStartCodePanelProps) => (
  <div className={styles.panel} data-testid={testId}>
    <CorvaneSurfaceCard padding={16} testId="customerServiceStartCode">
      <CorvaneText as="h2" className={styles.caption}>
        服务码
      </CorvaneText>
      <FitWidth align="center">
        <CorvaneCodeSlots
          code={verification.code}
          length={verification.codeLength}
          semanticsLabel="开始服务码"
        />
      </FitWidth>
    </CorvaneSurfaceCard>
    {children}
  </div>
);
