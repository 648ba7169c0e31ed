/*
 * Shows one service as a checkbox that covers the whole card, with its price, its review status
 * and any reason for a rejection. Whether it is offered comes from the parent, and a press only
 * calls back. The review status is merely displayed: it neither ticks the card nor locks it.
 */
import type { WorkerServiceItemOptionDto } from '#api/worker-schedule-models.ts';
import { lookupTable } from '#runtime/lookup-table.ts';
import { CorvanePressable } from '#shared/ui/buttons/corvane-pressable.tsx';
import { CorvaneCheckboxMark } from '#shared/ui/forms/corvane-checkbox.tsx';
import { CorvaneCachedImage } from '#shared/ui/images/corvane-cached-image.tsx';
import { CorvanePriceText } from '#shared/ui/text/corvane-price-text.tsx';
import { CorvaneText } from '#shared/ui/text/corvane-text.tsx';
import type { ColorName } from '#shared/ui/theme/theme.ts';
import styles from './service-option-card.module.css';

interface ServiceOptionCardProps {
  item: WorkerServiceItemOptionDto;
  isOffered: boolean;
  /**
   * With `undefined` the card gets no press handler, but still shows its state.
   */
  onToggled: (() => void) | undefined;
}

/** A service to be offered or not, and whether the platform lets the technician do it. */
export function ServiceOptionCard({ item, isOffered, onToggled }: ServiceOptionCardProps) {
  // A missing status is looked up as an empty key. Like a status that the table doesn't list, it
  // falls back to "not reviewed yet" in a muted colour.
  const [status, statusColor] = qualifications[item.qualificationStatus ?? ''] ?? [
    '尚未审核',
    'textSecondary',
  ];
  return (
    <CorvanePressable
      className={styles.card}
      onPressed={onToggled}
      role="checkbox"
      aria-checked={isOffered}
      testId={`worker-service-${item.id}`}
    >
      <CorvaneCachedImage url={item.coverImageUrl} width={72} height={72} borderRadius={12} />
      <span className={styles.texts}>
        <CorvaneText as="div" variant="itemTitle">
          {item.name}
        </CorvaneText>
        <CorvaneText as="div" variant="secondary">
          {item.durationMinutes} 分钟
        </CorvaneText>
        <CorvanePriceText amountCents={item.priceCents} />
      </span>
      <CorvaneCheckboxMark value={isOffered} />
      <span className={styles.state}>
        <CorvaneText variant="label" color={statusColor}>
          {status}
        </CorvaneText>
        <CorvaneText variant="secondary">{isOffered ? '已选择' : '点击选择'}</CorvaneText>
      </span>
      {item.rejectionReason && (
        <CorvaneText className={styles.reason} variant="secondary" color="error">
          {`驳回原因：${item.rejectionReason}`}
        </CorvaneText>
      )}
    </CorvanePressable>
  );
}

/**
 * Stands below the component that uses it, which works because the table is read only on
 * rendering, after the whole module has run. A new status needs a line here, or its card shows the
 * fallback.
 */
const qualifications = lookupTable<readonly [label: string, color: ColorName]>({
  APPROVED: ['已通过', 'success'],
  PENDING: ['审核中', 'warning'],
  REJECTED: ['已驳回', 'error'],
});
