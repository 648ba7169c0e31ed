/*
 * Lays out a technician's page: a bar above a scroller with the photographs, the profile, the
 * first available time, the tabs and their sections. The technician, the place and whether the
 * data is current come in as props; a wish for another address goes out through `onChooseAddress`
 * and returns as changed props. Refs tie the drawn elements to `useDetailScroll`, whose answers
 * style the bar and drive the tabs. Booking starts from a service row and may have to ask for an
 * address before it opens.
 */
import { clsx } from 'clsx';
import { useEffect, useRef, useState } from 'react';
import type { CustomerAddressModel } from '#api/customer-addresses-models.ts';
import type { ServicePlace } from '#api/customer-workers-api.ts';
import type { CustomerWorkerModel, WorkerOfferedServiceModel } from '#api/customer-workers-models.ts';
import { pickAddress } from '#features/address/routes.ts';
import { openBooking } from '#features/booking/routes.ts';
import { postsEnabledProvider, reviewsEnabledProvider } from '#features/client-features/providers.ts';
import { useInteraction } from '#features/content/views.ts';
import { useRoute } from '#runtime/navigation/index.ts';
import { useKept, useProviders, useValue } from '#runtime/providers/index.ts';
import { CorvaneWorkerAvatar } from '#shared/ui/account/corvane-worker-avatar.tsx';
import { CorvaneFrostedButton } from '#shared/ui/buttons/corvane-frosted-button.tsx';
import { CorvaneIconButton } from '#shared/ui/buttons/corvane-icon-button.tsx';
import { CorvanePressable } from '#shared/ui/buttons/corvane-pressable.tsx';
import { useAction } from '#shared/ui/buttons/use-action.ts';
import { CorvaneText } from '#shared/ui/text/corvane-text.tsx';
import { customerWorkerVisit } from '../application/customer-worker-visit.ts';
import { DetailTabs } from './detail-tabs.tsx';
import { type DetailSection, useDetailScroll } from './use-detail-scroll.ts';
import styles from './worker-detail.module.css';
import { WorkerDetailMenu } from './worker-detail-menu.tsx';
import { WorkerHero } from './worker-hero.tsx';
import { WorkerPostsPreview } from './worker-posts-preview.tsx';
import { WorkerProfileCards } from './worker-profile-cards.tsx';
import { openQualifications } from './worker-qualifications-sheet.tsx';
import { WorkerReviewsPreview } from './worker-reviews-preview.tsx';
import { FirstAvailableCard, ServiceGuarantees, WorkerServices } from './worker-services.tsx';

interface WorkerDetailProps {
  worker: CustomerWorkerModel;
  /** False while only an older copy is known. Nothing can be booked then. */
  isCurrent: boolean;
  /** Where the technician is wanted. */
  place: ServicePlace;
  booking: {
    /**
     * Passed on to the booking as it is, and left out of the call when undefined.
     */
    readonly couponId: string | undefined;
    /**
     * Either the address chosen on this page or the one that came with a given location. It stays
     * undefined while the page uses the customer's usual place.
     */
    readonly address: CustomerAddressModel | undefined;
    /**
     * True once a location was given or an address was chosen. It can be true while `address` is
     * undefined, when the given location has no address of its own; `book` then has to ask for
     * one.
     */
    readonly isAddressFixed: boolean;
  };
  /**
   * The page keeps the chosen address and looks the technician up for it, so `place`, `worker` and
   * `isCurrent` may all change afterwards without this component being mounted anew.
   */
  onChooseAddress: () => void;
}

/** A technician's page, once there is something to show. */
export function WorkerDetail({ worker, isCurrent, place, booking, onChooseAddress }: WorkerDetailProps) {
  const { accountId, workerNo, displayName } = worker;
  const providers = useProviders();
  const route = useRoute();
  const interaction = useInteraction(accountId);
  const areReviewsEnabled = useValue(reviewsEnabledProvider);
  // All three must hold. An older copy that still says `available` gives false, because
  // `isCurrent` is false until the answer for this place is there. Without it, `onBook` is
  // undefined and the service rows get no booking handler.
  const isBookable = isCurrent && worker.withinServiceArea && worker.workStatus === 'available';

  // Passing the function itself lets React call it once, on the first render, so every later
  // render sees the same visit. The effect below and the reviews preview must share this one.
  const [visit] = useState(customerWorkerVisit);
  // A page without reviews needs it too.
  useKept(visit);
  // An older copy isn't reported. The effect runs again when `isCurrent` turns true or another
  // `workerNo` arrives, so a technician shown early is reported once the current data is there.
  useEffect(() => {
    if (isCurrent) providers.notifier(visit).workerVisible(workerNo);
  }, [providers, visit, isCurrent, workerNo]);

  // These four are null until the first commit, so they can be read in effects and handlers but
  // not while rendering.
  const scroller = useRef<HTMLDivElement>(null);
  const hero = useRef<HTMLDivElement>(null);
  const bar = useRef<HTMLElement>(null);
  const tabs = useRef<HTMLDivElement>(null);
  const arePostsEnabled = useValue(postsEnabledProvider);
  // The names must match the `data-section` attributes below, and they are pushed in the order in
  // which the sections are drawn. With reviews off and posts on, the list is `services`, `works`,
  // and no reviews section is rendered either.
  const sections: DetailSection[] = ['services'];
  if (areReviewsEnabled) sections.push('reviews');
  if (arePostsEnabled) sections.push('works');
  const { isCollapsed, arePinned, section, openSection } = useDetailScroll({
    scroller,
    hero,
    bar,
    tabs,
    sections,
  });

  const book = useAction(async (service: WorkerOfferedServiceModel) => {
    // There are three cases. A known address is used directly. A fixed place without one opens the
    // picker. A place that isn't fixed goes on to the booking with no address at all.
    const { couponId, isAddressFixed } = booking;
    // A place that somebody else has sent is no address to visit.
    const address = booking.address ?? (isAddressFixed ? await pickAddress(route) : undefined);
    // The picker was left without a choice, so the booking isn't opened.
    if (isAddressFixed && !address) return;
    // Copies the service with its description blanked; the object in `worker.services` stays
    // untouched.
    const item = { ...service, description: undefined };
    void openBooking(route, {
      service: item,
      worker,
      isAddressFixed,
      ...(address && { address }),
      ...(couponId && { couponId }),
    });
  });
  // Undefined for a blocked relation, which takes the handler away from both the profile cards and
  // the title in the bar. The title also needs `isCollapsed`, since it is hidden from assistive
  // technology until then.
  const showQualifications = interaction.isBlocked
    ? undefined
    : () => void openQualifications(route, providers, worker);

  return (
    <div className={styles.page}>
      <header ref={bar} className={clsx(styles.bar, isCollapsed && styles.collapsed)}>
        {isCollapsed ? (
          <CorvaneIconButton
            icon="back"
            size="large"
            semanticLabel="返回"
            onPressed={() => void route.back()}
          />
        ) : (
          <CorvaneFrostedButton onPressed={() => void route.back()} />
        )}
        <CorvanePressable
          className={styles.title}
          onPressed={isCollapsed ? showQualifications : undefined}
          aria-hidden={!isCollapsed}
        >
          <CorvaneWorkerAvatar imageUrl={worker.avatarUrl} radius={14} />
          <CorvaneText maxLines={1}>{displayName}</CorvaneText>
        </CorvanePressable>
        <div className={isCollapsed ? styles.menu : styles.menuOnPhoto}>
          <WorkerDetailMenu worker={worker} interaction={interaction} />
        </div>
      </header>
      <div ref={scroller} className={styles.scroller} data-testid="workerDetail">
        <WorkerHero ref={hero} worker={worker} />
        <div className={styles.content}>
          <WorkerProfileCards
            worker={worker}
            place={place}
            interaction={interaction}
            onShowQualifications={showQualifications}
            onChooseAddress={onChooseAddress}
          />
          <FirstAvailableCard
            worker={worker}
            addressId={place.addressId}
            isBookable={isBookable}
            isCurrent={isCurrent}
          />
          <DetailTabs
            ref={tabs}
            sections={sections}
            selected={section}
            arePinned={arePinned}
            onSelected={openSection}
          />
          <section className={styles.section} data-section="services">
            <WorkerServices
              services={worker.services}
              onBook={isBookable ? (service) => void book.run(service) : undefined}
            />
          </section>
          {areReviewsEnabled && (
            <section className={styles.section} data-section="reviews">
              <WorkerReviewsPreview worker={worker} visit={visit} />
            </section>
          )}
          {arePostsEnabled && (
            <section className={clsx(styles.section, styles.posts)} data-section="works">
              <WorkerPostsPreview worker={worker} interaction={interaction} />
            </section>
          )}
          <section className={styles.section}>
            <ServiceGuarantees />
          </section>
        </div>
      </div>
    </div>
  );
}
