import { clsx } from 'clsx';
import { CorvaneButton } from '../buttons/corvane-button.tsx';
import { CorvaneText } from '../text/corvane-text.tsx';
import styles from './corvane-empty.module.css';
import { Illustration } from './illustration.tsx';

const pictures = import.meta.glob<string>('../../../assets/images/empty-*.svg', {
  eager: true,
  import: 'default',
  query: '?url',
});

export type CorvaneEmptyType =
  | 'data'
  | 'content'
  | 'records'
  | 'search'
  | 'orders'
  | 'favorites'
  | 'messages'
  | 'address'
  | 'history'
  | 'help'
  | 'files'
  | 'activity';

interface CorvaneEmptyImageProps {
  type: CorvaneEmptyType;
  /** The address of another picture. */
  asset?: string;
  width?: number;
  height?: number;
}

export function CorvaneEmptyImage({ type, asset, width = 120, height = 96 }: CorvaneEmptyImageProps) {
  const src = asset ?? (pictures[`../../../assets/images/empty-${type}.svg`] as string);
  return <Illustration src={src} width={width} height={height} testId="corvaneEmptyImage" />;
}

interface CorvaneEmptyProps {
  /** What there is none of: "暂无订单". */
  title: string;
  type?: CorvaneEmptyType;
  asset?: string;
  /** Larger, and a little above the middle of the page. Otherwise it is part of a section of one. */
  fullPage?: boolean;
  /** What can be done about it; the button needs both. */
  actionLabel?: string;
  onAction?: () => void;
  className?: string;
}

/** Shown where a list has nothing to show. */
export function CorvaneEmpty({
  title,
  type = 'data',
  asset,
  fullPage = false,
  actionLabel,
  onAction,
  className,
}: CorvaneEmptyProps) {
  const size = fullPage ? { width: 180, height: 145 } : {};
  return (
    <div className={clsx(fullPage ? styles.page : styles.section, className)}>
      <CorvaneEmptyImage type={type} asset={asset} {...size} />
      <CorvaneText as="p" className={styles.title}>
        {title}
      </CorvaneText>
      {actionLabel && onAction && (
        <CorvaneButton label={actionLabel} onPressed={onAction} className={styles.action} />
      )}
    </div>
  );
}
