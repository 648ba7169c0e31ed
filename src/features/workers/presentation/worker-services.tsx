/*
 * Draws the booking part of a technician's page: the earliest time they can come, the services on
 * offer and the guarantees. The card for the earliest time works through the reasons why there may
 * be no time before it mounts FirstSlot, which does the lookup. WorkerServices ties the booking
 * callback to each service and hands it to the row, where both the whole row and its button use
 * it. The guarantees are fixed text and depend on nothing else.
 */
import type { ReactNode } from 'react';
import type {
  CustomerWorkerAvailableSlotModel,
  CustomerWorkerModel,
  WorkerOfferedServiceModel,
} from '#api/customer-workers-models.ts';
import { useValue } from '#runtime/providers/index.ts';
import { todayProvider } from '#shared/application/today.ts';
import { dayOf, daysBetween, monthDayText } from '#shared/format/dates.ts';
import { CorvaneInlineActionButton } from '#shared/ui/buttons/corvane-inline-action-button.tsx';
import { CorvanePressable } from '#shared/ui/buttons/corvane-pressable.tsx';
import { CorvaneIcon } from '#shared/ui/icons/corvane-icon.tsx';
import type { IconName } from '#shared/ui/icons/icon-shapes.ts';
import { CorvaneCachedImage } from '#shared/ui/images/corvane-cached-image.tsx';
import { CorvanePriceText } from '#shared/ui/text/corvane-price-text.tsx';
import { CorvaneText } from '#shared/ui/text/corvane-text.tsx';
import { tokens } from '#shared/ui/theme/theme.ts';
import {
  type CustomerWorkerSlotQuery,
  customerWorkerFirstAvailableProvider,
} from '../application/customer-workers.ts';
import { SectionEmpty } from './section-empty.tsx';
import styles from './worker-services.module.css';

interface FirstAvailableCardProps {
  worker: CustomerWorkerModel;
  /** Without an address nobody knows when the technician could be there. */
  addressId: string | undefined;
  /**
   * Without it the card shows no time at all, neither a looked up one nor the one that came with
   * the worker.
   */
  isBookable: boolean;
  /** False while only an older copy of the technician is known. */
  isCurrent: boolean;
}

/** When the technician can come first, for the shortest visit. */
export function FirstAvailableCard({ worker, addressId, isBookable, isCurrent }: FirstAvailableCardProps) {
  const { workerNo, workStatus, firstAvailableSlot } = worker;
  // Sorts a copy, because sort works in place and would reorder the services of the shared worker.
  // With visits of 90, 60 and 120 minutes it picks 60; of two equally short ones the first wins,
  // and an empty list gives undefined.
  const [shortest] = [...worker.services].sort((one, other) => one.durationMinutes - other.durationMinutes);
  // The order of these checks matters. The status comes first, since an address is no help while
  // the technician is off or busy, and an older copy is held back before any time is shown.
  // FirstSlot is mounted only when all of them pass, so its lookup isn't started for a visit that
  // lacks an address or a service.
  const text = () => {
    if (workStatus !== 'available') return { offline: '技师休息中', busy: '技师忙碌中' }[workStatus];
    if (!addressId) return '选择服务地址后查看';
    if (!isCurrent) return '正在查询最早时间';
    if (isBookable && shortest) {
      return <FirstSlot visit={{ workerNo, addressId, serviceItemId: shortest.id, quantity: 1 }} />;
    }
    // Reached while bookable only if there is no service to ask about; then the slot that came
    // with the worker is the best answer left.
    return isBookable && firstAvailableSlot ? <Slot {...firstAvailableSlot} /> : '暂未查询到可约时间';
  };
  return (
    <div className={styles.firstAvailable}>
      <CorvaneIcon icon="clock" size={20} />
      {workStatus === 'available' && <span>最早可约</span>}
      <CorvaneText maxLines={1} testId="workerFirstAvailable">
        {text()}
      </CorvaneText>
    </div>
  );
}

/**
 * A component of its own, so that the hook runs only when the card really needs a lookup. An
 * answer without a slot and a failed lookup read differently: the first says there is no time
 * soon, the second that none could be found out.
 */
const FirstSlot = ({ visit }: { visit: CustomerWorkerSlotQuery }) =>
  useValue(customerWorkerFirstAvailableProvider(visit)).match<ReactNode>({
    value: (slot) => (slot ? <Slot {...slot} /> : '近期暂无可约时间'),
    error: () => '暂未查询到可约时间',
    loading: () => '正在查询最早时间',
  });

/**
 * The distance in days serves as the index: 0 gives 今天, 1 gives 明天, and anything else finds
 * nothing and falls back to month and day. Today is watched through its provider, so the wording
 * follows when that value changes.
 */
function Slot({ date, startTime }: CustomerWorkerAvailableSlotModel) {
  const today = dayOf(useValue(todayProvider));
  const day = ['今天', '明天'][daysBetween(today, date)] ?? monthDayText(date);
  return `${day} ${startTime}`;
}

interface WorkerServicesProps {
  services: readonly WorkerOfferedServiceModel[];
  /** Not while the technician can't come. */
  onBook: ((service: WorkerOfferedServiceModel) => void) | undefined;
}

/**
 * The callback is wrapped per service only if there is one. Wrapping it regardless would hand each
 * row a function even when onBook is undefined, and the row could no longer tell that booking is
 * off.
 */
export function WorkerServices({ services, onBook }: WorkerServicesProps) {
  if (services.length === 0) {
    return (
      <div className={styles.none}>
        <SectionEmpty type="content" text="暂无可预约服务" />
      </div>
    );
  }
  return (
    <ul className={styles.services}>
      {services.map((service) => (
        <li key={service.id}>
          <Service service={service} onBook={onBook && (() => onBook(service))} />
        </li>
      ))}
    </ul>
  );
}

/**
 * The pressable for the whole row is an empty sibling of the content and doesn't wrap it, so the
 * booking button isn't nested inside another button. Both get the same handler, so they are on or
 * off together.
 */
function Service({
  service,
  onBook,
}: {
  service: WorkerOfferedServiceModel;
  onBook: (() => void) | undefined;
}) {
  return (
    <div className={styles.service}>
      <CorvanePressable className={styles.open} semanticLabel={service.name} onPressed={onBook} />
      <CorvaneCachedImage url={service.coverImageUrl} width={80} height={80} borderRadius={tokens.radiusMd} />
      <div className={styles.texts}>
        <CorvaneText as="h3" maxLines={1} className={styles.serviceName}>
          {service.name}
        </CorvaneText>
        <CorvaneText as="p" maxLines={1} className={styles.small}>
          {`${service.durationMinutes}分钟 ${service.subtitle?.trim() || '专业上门服务'}`}
        </CorvaneText>
        <div className={styles.priceRow}>
          <CorvanePriceText amountCents={service.priceCents} size="compact" />
          <div className={styles.book}>
            <CorvaneInlineActionButton label="立即预约" onPressed={onBook} />
          </div>
        </div>
      </div>
    </div>
  );
}

/**
 * Read by position as icon, title and text. The title is also the React key, so each has to be
 * different.
 */
const guarantees: readonly (readonly [IconName, string, string])[] = [
  ['banknote', '无额外收费', '价格透明，明码标价，平台不支持线下额外收费'],
  ['refund', '未出发全额退', '技师未点击出发前取消，服务费和出行费全额退还'],
  ['shieldCheck', '违约有保障', '技师原因无法履约，可申请平台介入并按规则退款'],
  ['headset', '不满意可售后', '服务存在问题可终止服务，并在售后期限内申请处理'],
];

export const ServiceGuarantees = () => (
  <div className={styles.guarantees}>
    <h2 className={styles.title}>服务保障</h2>
    {guarantees.map(([icon, title, text]) => (
      <div key={title} className={styles.guarantee}>
        <CorvaneIcon icon={icon} size={20} />
        <div>
          <h3>{title}</h3>
          <p className={styles.small}>{text}</p>
        </div>
      </div>
    ))}
  </div>
);
