/*
 * Supplies the visual parts for opening wallet payments: two radio chips, an action button, a
 * heading with its message, a frame for a QR code and a success panel. None of them keeps business
 * state; the selection, the open flags and the busy flag arrive as props, and taps go back through
 * callbacks. The success panel wraps the plain confirmation block, so a change to that block shows
 * in both.
 */
import { clsx } from 'clsx';
import type { ReactNode } from 'react';
import { CorvaneButton } from '#shared/ui/buttons/corvane-button.tsx';
import { CorvanePressable } from '#shared/ui/buttons/corvane-pressable.tsx';
import { CorvaneSelectionIndicator } from '#shared/ui/forms/corvane-selection-indicator.tsx';
import { CorvaneIcon } from '#shared/ui/icons/corvane-icon.tsx';
import type { IconName } from '#shared/ui/icons/icon-shapes.ts';
import { CorvanePaymentIcon } from '#shared/ui/payment/corvane-payment-icon.tsx';
import { CorvaneText } from '#shared/ui/text/corvane-text.tsx';
import { useCompactLayout } from '#shared/ui/theme/use-compact-layout.ts';
import styles from './corvane-receiving-design.module.css';

interface CorvaneReceivingChannelGroupProps {
  /**
   * One boolean holds the whole selection, so exactly one chip is selected: false marks WeChat,
   * true marks Alipay. A tap on the selected chip still reports, with the value that is already
   * set.
   */
  showsAlipay: boolean;
  /**
   * Whether a wallet is open changes only the semantic label of its chip, 已开通 or 待开通; it neither
   * disables the chip nor selects it.
   */
  isWechatOpen: boolean;
  isAlipayOpen: boolean;
  /** Hears whether Alipay is to be shown. */
  onChanged: (showsAlipay: boolean) => void;
}

/** The two wallets through which money can arrive. */
export const CorvaneReceivingChannelGroup = ({
  showsAlipay,
  isWechatOpen,
  isAlipayOpen,
  onChanged,
}: CorvaneReceivingChannelGroupProps) => (
  <div
    className={styles.channels}
    role="radiogroup"
    aria-label="收款方式"
    data-testid="receivingChannelGroup"
  >
    <ReceivingChannel
      brand="wechatPay"
      label="微信商户收款"
      isSelected={!showsAlipay}
      isOpen={isWechatOpen}
      onTap={() => onChanged(false)}
    />
    <ReceivingChannel
      brand="alipay"
      label="支付宝商户收款"
      isSelected={showsAlipay}
      isOpen={isAlipayOpen}
      onTap={() => onChanged(true)}
    />
  </div>
);

interface ReceivingChannelProps {
  brand: 'alipay' | 'wechatPay';
  label: string;
  isSelected: boolean;
  isOpen: boolean;
  onTap: () => void;
}

function ReceivingChannel({ brand, label, isSelected, isOpen, onTap }: ReceivingChannelProps) {
  // Each chip has its own hook and ref, so the compact flag is settled per chip and not for the
  // pair. The text limit 20 / 14 is about 1.43.
  const [chip, isCompact] = useCompactLayout({ minWidth: 168, maxTextScale: 20 / 14 });
  return (
    <CorvanePressable
      ref={chip}
      className={clsx(styles.channel, isSelected && styles.selected)}
      data-compact={isCompact}
      role="radio"
      aria-checked={isSelected}
      semanticLabel={`${label}，${isOpen ? '已开通' : '待开通'}`}
      onPressed={onTap}
    >
      <CorvanePaymentIcon brand={brand} size={32} />
      <CorvaneText className={styles.channelLabel}>{label}</CorvaneText>
      <CorvaneSelectionIndicator selected={isSelected} />
    </CorvanePressable>
  );
}

interface CorvaneReceivingActionProps {
  label: string;
  icon: IconName;
  /**
   * Becomes the button's loading state; onPressed is handed over either way.
   */
  isBusy: boolean;
  onPressed: () => void;
}

/** The one thing to do on the page. */
export const CorvaneReceivingAction = ({ label, icon, isBusy, onPressed }: CorvaneReceivingActionProps) => (
  <div className={styles.action}>
    <CorvaneButton expand size="large" label={label} icon={icon} loading={isBusy} onPressed={onPressed} />
  </div>
);

interface CorvaneReceivingConfirmationProps {
  title: string;
  message: string;
  /**
   * Stands below the message, for instance a code to scan or a button; without it the block ends
   * with the message.
   */
  children?: ReactNode;
}

export const CorvaneReceivingConfirmation = ({
  title,
  message,
  children,
}: CorvaneReceivingConfirmationProps) => (
  <section className={styles.confirmation}>
    <CorvaneText as="h2" className={styles.title}>
      {title}
    </CorvaneText>
    <CorvaneText as="p" className={styles.message}>
      {message}
    </CorvaneText>
    {children}
  </section>
);

/** Where a code to scan stands, or the reason why there is none. */
export const CorvaneReceivingQrFrame = ({ canSave, children }: { canSave: boolean; children: ReactNode }) => (
  <div className={styles.code}>
    <div className={styles.frame}>{children}</div>
    {canSave && (
      <CorvaneText as="p" variant="secondary">
        长按二维码保存到相册
      </CorvaneText>
    )}
  </div>
);

export const CorvaneReceivingSuccess = ({ title, message, children }: CorvaneReceivingConfirmationProps) => (
  <div className={styles.success}>
    <CorvaneIcon icon="success" size={96} color="success" testId="receivingSuccessIcon" />
    <CorvaneReceivingConfirmation title={title} message={message}>
      {children}
    </CorvaneReceivingConfirmation>
  </div>
);
