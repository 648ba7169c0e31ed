/*
 * Draws one technician as a pressable card for either relation list. It holds no state: the entry
 * supplies the texts, the kind picks the icon and the wording of the date, and the caller decides
 * whether a tap does anything.
 */
import { clsx } from 'clsx';
import { clockText, monthDayText } from '#shared/format/dates.ts';
import { workerDistanceText } from '#shared/format/distances.ts';
import { CorvaneAvatarPlaceholder } from '#shared/ui/account/corvane-avatar-placeholder.tsx';
import { CorvanePressable } from '#shared/ui/buttons/corvane-pressable.tsx';
import { CorvaneIcon } from '#shared/ui/icons/corvane-icon.tsx';
import { CorvaneCachedImage } from '#shared/ui/images/corvane-cached-image.tsx';
import { CorvaneStatusText } from '#shared/ui/status/corvane-status-text.tsx';
import { CorvaneDisclosureArrow } from '#shared/ui/surfaces/corvane-disclosure-arrow.tsx';
import { CorvaneFacts } from '#shared/ui/text/corvane-facts.tsx';
import { CorvaneText } from '#shared/ui/text/corvane-text.tsx';
import { tokens } from '#shared/ui/theme/theme.ts';
import type { WorkerRelationEntry, WorkerRelationKind } from '../application/worker-relations.ts';
import styles from './worker-relation-card.module.css';

interface WorkerRelationCardProps {
  /**
   * History shows only the time of day, since its list puts day headings above the cards;
   * following has no such headings and shows month and day.
   */
  kind: WorkerRelationKind;
  entry: WorkerRelationEntry;
  /**
   * Undefined makes the card inert, as the page does while a removal is running.
   */
  onTap: (() => void) | undefined;
}

/**
 * Looked up by the worker's workStatus and spread into CorvaneStatusText, so the keys must match
 * those statuses and the fields that component's props.
 */
const statuses = {
  available: { text: '可预约', tone: 'success' },
  busy: { text: '服务中', tone: 'warning' },
  offline: { text: '休息中', tone: 'neutral' },
} as const;

export function WorkerRelationCard({ kind, entry: { worker, occurredAt }, onTap }: WorkerRelationCardProps) {
  // Conditions that don't hold leave false here, which the filter drops before joining, so no
  // stray separators appear. A rating of 4.86 gives "4.9分", and a rating of 0 still shows, as only
  // undefined leaves it out. The distance is unconditional, so the line is never empty.
  const facts = [
    worker.averageRating !== undefined && `${worker.averageRating.toFixed(1)}分`,
    `距您${workerDistanceText(worker.distanceMeters)}`,
    !worker.withinServiceArea && '超出当前服务范围',
  ];
  // At most two names, in the order they came: of five services the first two show. With none, the
  // whole line is left out.
  const services = worker.services.slice(0, 2).map(({ name }) => name);
  return (
    <CorvanePressable className={styles.card} onPressed={onTap}>
      <CorvaneCachedImage
        url={worker.avatarUrl}
        width={72}
        height={80}
        borderRadius={tokens.radiusMd}
        placeholder={<CorvaneAvatarPlaceholder />}
        errorWidget={<CorvaneAvatarPlaceholder />}
      />
      <div className={styles.texts}>
        <div className={clsx(styles.row, styles.names)}>
          <CorvaneText maxLines={1} className={styles.name}>
            {worker.displayName}
          </CorvaneText>
          <CorvaneStatusText {...statuses[worker.workStatus]} />
        </div>
        <CorvaneFacts text={facts.filter(Boolean).join(' · ')} />
        {services.length > 0 && <CorvaneFacts text={services.join(' · ')} />}
        <div className={styles.row}>
          <span className={styles.time}>
            <CorvaneIcon icon={kind === 'history' ? 'clock' : 'heartFilled'} size={14} />
            {kind === 'history' ? `${clockText(occurredAt)} 看过` : `${monthDayText(occurredAt)} 关注`}
          </span>
          <CorvaneDisclosureArrow size={20} />
        </div>
      </div>
    </CorvanePressable>
  );
}
