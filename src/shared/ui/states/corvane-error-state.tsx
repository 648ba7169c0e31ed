import { clsx } from 'clsx';
import updatedPicture from '#assets/images/app-updated.svg';
import busyPicture from '#assets/images/network-busy.svg';
import networkPicture from '#assets/images/network-error.svg';
import { CorvaneButton } from '../buttons/corvane-button.tsx';
import type { IconName } from '../icons/icon-shapes.ts';
import { CorvaneText } from '../text/corvane-text.tsx';
import { useCompactLayout } from '../theme/use-compact-layout.ts';
import styles from './corvane-error-state.module.css';
import { Illustration } from './illustration.tsx';

const pictures = { network: networkPicture, busy: busyPicture, updated: updatedPicture };

/** `busy` is for a backend that is overloaded, `updated` for an app whose version has been replaced. */
export type CorvaneErrorType = keyof typeof pictures;

interface CorvaneErrorImageProps {
  type?: CorvaneErrorType;
  width?: number;
  height?: number;
}

export function CorvaneErrorImage({ type = 'network', width = 180, height = 145 }: CorvaneErrorImageProps) {
  return <Illustration src={pictures[type]} width={width} height={height} testId="corvaneErrorImage" />;
}

interface CorvaneErrorStateProps {
  title: string;
  message: string;
  type?: CorvaneErrorType;
  actionLabel: string;
  /** For an action that doesn't try again. */
  actionIcon?: IconName;
  onAction: () => void;
  /** A card among other content instead of the whole page. */
  compact?: boolean;
}

/** Shown where something could not be loaded, with a way to try again. */
export function CorvaneErrorState({ compact = false, ...state }: CorvaneErrorStateProps) {
  return compact ? <ErrorCard {...state} /> : <ErrorPage {...state} />;
}

function ErrorPage({
  title,
  message,
  type,
  actionLabel,
  actionIcon = 'refresh',
  onAction,
}: CorvaneErrorStateProps) {
  return (
    <div className={styles.page}>
      <CorvaneErrorImage type={type} />
      <CorvaneText as="h2" className={styles.title}>
        {title}
      </CorvaneText>
      <CorvaneText as="p" className={styles.message}>
        {message}
      </CorvaneText>
      <CorvaneButton icon={actionIcon} label={actionLabel} onPressed={onAction} className={styles.action} />
    </div>
  );
}

function ErrorCard({ title, message, type, actionLabel, onAction }: CorvaneErrorStateProps) {
  const [card, isCompact] = useCompactLayout();
  return (
    <div ref={card} className={clsx(styles.card, isCompact && styles.compactCard)}>
      <CorvaneErrorImage type={type} width={72} height={58} />
      <div className={styles.cardTexts}>
        <CorvaneText as="h3" className={styles.cardTitle}>
          {title}
        </CorvaneText>
        <CorvaneText as="p" className={styles.cardMessage}>
          {message}
        </CorvaneText>
      </div>
      <CorvaneButton label={actionLabel} onPressed={onAction} />
    </div>
  );
}
