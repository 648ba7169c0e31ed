/*
 * Shows the service being booked with its price and a stepper for the quantity, and below it tags
 * for switching to another service. It keeps no choice of its own: service and quantity come from
 * the parent, and each change goes out through a callback, so the display changes only when the
 * parent renders again. The tags appear only if there is more than one service.
 */
import { useEffect, useRef } from 'react';
import type { ServiceItemModel } from '#api/service-catalog-models.ts';
import { CorvaneNumberStepper } from '#shared/ui/forms/corvane-number-stepper.tsx';
import { CorvaneCachedImage } from '#shared/ui/images/corvane-cached-image.tsx';
import { CorvaneSurfaceCard } from '#shared/ui/surfaces/corvane-surface-card.tsx';
import { CorvanePriceText } from '#shared/ui/text/corvane-price-text.tsx';
import { CorvaneSelectableTag } from '#shared/ui/text/corvane-tag.tsx';
import { CorvaneText } from '#shared/ui/text/corvane-text.tsx';
import { mostUnits } from '../application/booking-controller.ts';
import styles from './service-summary.module.css';

interface ServiceSummaryProps {
  /**
   * The price shown is the service's own; the quantity doesn't multiply it here.
   */
  service: ServiceItemModel;
  /** Those to switch to. */
  services: readonly ServiceItemModel[];
  /**
   * The stepper keeps this between 1 and mostUnits, a limit that comes from the booking
   * controller's module.
   */
  quantity: number;
  onQuantityChanged: (quantity: number) => void;
  onServiceSelected: (service: ServiceItemModel) => void;
}

/** What is booked, and how often. */
export const ServiceSummary = ({
  service,
  services,
  quantity,
  onQuantityChanged,
  onServiceSelected,
}: ServiceSummaryProps) => (
  <CorvaneSurfaceCard className={styles.card}>
    <div className={styles.service}>
      <CorvaneCachedImage url={service.coverImageUrl} width={80} height={80} borderRadius={8} />
      <div className={styles.texts}>
        <CorvaneText as="h2" className={styles.name} testId="bookingServiceTitle">
          {service.name}
        </CorvaneText>
        <CorvaneText as="p" className={styles.detail} maxLines={2}>
          {/* No line ends in the dot. */}
          {`${service.durationMinutes}分钟\u00a0·\u00a0${service.subtitle?.trim() || '专业上门服务'}`}
        </CorvaneText>
        <div className={styles.price}>
          <CorvanePriceText amountCents={service.priceCents} size="compact" trimTrailingZeros />
          <CorvaneNumberStepper value={quantity} onChanged={onQuantityChanged} min={1} max={mostUnits} />
        </div>
      </div>
    </div>
    {services.length > 1 && (
      <ServiceTags services={services} selectedId={service.id} onSelected={onServiceSelected} />
    )}
  </CorvaneSurfaceCard>
);

interface ServiceTagsProps {
  services: readonly ServiceItemModel[];
  selectedId: string;
  onSelected: (service: ServiceItemModel) => void;
}

/** Keeps the selected one in the middle. */
function ServiceTags({ services, selectedId, onSelected }: ServiceTagsProps) {
  const row = useRef<HTMLDivElement>(null);
  // Tells the first scroll from later ones: the row starts with the selected tag in place, and
  // only later moves are animated. It is a ref because changing it needs no render.
  const wasShown = useRef(false);
  // biome-ignore lint/correctness/useExhaustiveDependencies: another selection or other tags move the middle
  useEffect(() => {
    // Finds the tag by its pressed state in the DOM, so this relies on the tag component setting
    // aria-pressed. Without a selected tag the row stays where it is.
    const tag = row.current?.querySelector<HTMLElement>('[aria-pressed=true]');
    if (!row.current || !tag) return;
    // Puts the middle of the tag on the middle of the row. A tag 80 wide at 300 in a row of 320
    // gives 300 + (80 - 320) / 2 = 180, so its middle at 340 shows at 160. A tag at 0 gives -120,
    // which the browser treats as 0. This holds as long as the row is the tag's offset parent.
    const left = tag.offsetLeft + (tag.offsetWidth - row.current.clientWidth) / 2;
    row.current.scrollTo({ left, behavior: wasShown.current ? 'smooth' : 'instant' });
    // Set only after a real scroll, so a run that found no tag doesn't use up the first, instant
    // one.
    wasShown.current = true;
  }, [selectedId, services.length]);
  return (
    <div ref={row} className={styles.tags}>
      {services.map((service) => (
        <CorvaneSelectableTag
          key={service.id}
          label={service.name}
          selected={service.id === selectedId}
          onSelected={() => onSelected(service)}
        />
      ))}
    </div>
  );
}
