/*
 * Shows the bookable services as a grid of cards, with a view of its own for loading, for failure
 * and for an empty list. `match` picks the view from the state of the catalog provider. Refreshing
 * the grid and the button of the error view both run the same `reload`, whose result comes back
 * through that provider. A card opens the booking with its own service.
 */
import type { ServiceItemModel } from '#api/service-catalog-models.ts';
import { errorText, requestFailures } from '#core/errors/error-text.ts';
import { openBooking } from '#features/booking/routes.ts';
import { useRoute } from '#runtime/navigation/index.ts';
import { useProviders, useValue } from '#runtime/providers/index.ts';
import { CorvaneAppBar } from '#shared/ui/bars/corvane-app-bar.tsx';
import { CorvanePage } from '#shared/ui/bars/corvane-page.tsx';
import { CorvaneInlineActionButton } from '#shared/ui/buttons/corvane-inline-action-button.tsx';
import { CorvanePressable } from '#shared/ui/buttons/corvane-pressable.tsx';
import { CorvaneCachedImage } from '#shared/ui/images/corvane-cached-image.tsx';
import { CorvaneRefresh } from '#shared/ui/lists/corvane-refresh.tsx';
import { CorvaneEmpty } from '#shared/ui/states/corvane-empty.tsx';
import { CorvaneErrorState } from '#shared/ui/states/corvane-error-state.tsx';
import { CorvaneProgress } from '#shared/ui/states/corvane-progress.tsx';
import { CorvaneSurfaceCard } from '#shared/ui/surfaces/corvane-surface-card.tsx';
import { CorvanePriceText } from '#shared/ui/text/corvane-price-text.tsx';
import { CorvaneText } from '#shared/ui/text/corvane-text.tsx';
import { serviceCatalogProvider } from '../application/service-catalog-controller.ts';
import styles from './customer-services-page.module.css';

/** Everything that can be booked. */
export function CustomerServicesPage() {
  const providers = useProviders();
  const route = useRoute();
  // The promise is returned so that `CorvaneRefresh` receives it from `onRefresh`. The error view
  // drops it with `void`, since its outcome shows through the provider's state.
  const reload = () => providers.notifier(serviceCatalogProvider).reload();
  return (
    <CorvanePage appBar={<CorvaneAppBar title="全部服务" />} scrollsInside>
      {useValue(serviceCatalogProvider).match({
        // An empty list is a successful answer, so it gets its own view without a button for
        // loading again.
        value: (services) =>
          services.length === 0 ? (
            <CorvaneEmpty fullPage type="content" title="暂无服务项目" />
          ) : (
            <CorvaneRefresh className={styles.grid} onRefresh={reload}>
              {services.map((service) => (
                <ServiceGridCard
                  key={service.id}
                  service={service}
                  onBook={() => void openBooking(route, { service })}
                />
              ))}
            </CorvaneRefresh>
          ),
        // The second argument of `errorText` is the fallback wording for this page.
        error: (error) => (
          <CorvaneErrorState
            title="服务项目加载失败"
            message={errorText(error, '服务项目加载失败，请稍后重试', requestFailures)}
            actionLabel="重新加载"
            onAction={() => void reload()}
          />
        ),
        loading: () => <CorvaneProgress />,
      })}
    </CorvanePage>
  );
}

/**
 * The card can be pressed in two places that do the same: the ground, labelled with the service's
 * name for screen readers, and the booking button. They are siblings, so no button is nested
 * inside another. Both test ids carry the service's id to tell the cards apart.
 */
function ServiceGridCard({ service, onBook }: { service: ServiceItemModel; onBook: () => void }) {
  // A subtitle that is missing, empty or only spaces gives way to a standard text: 60 minutes and
  // a blank subtitle read "60分钟 专业上门服务". The price stays in cents up to `CorvanePriceText`.
  const { id, name, subtitle, durationMinutes, priceCents, coverImageUrl } = service;
  return (
    <CorvaneSurfaceCard className={styles.card} testId={`serviceCatalogCard_${id}`}>
      <CorvanePressable className={styles.ground} semanticLabel={name} onPressed={onBook} />
      <CorvaneCachedImage url={coverImageUrl} height="auto" className={styles.picture} />
      <div className={styles.facts}>
        <CorvaneText as="h2" maxLines={1} className={styles.name}>
          {name}
        </CorvaneText>
        <CorvaneText as="p" maxLines={1} className={styles.about}>
          {`${durationMinutes}分钟 ${subtitle?.trim() || '专业上门服务'}`}
        </CorvaneText>
        <div className={styles.end}>
          <CorvanePriceText amountCents={priceCents} trimTrailingZeros />
          <CorvaneInlineActionButton
            label="去预约"
            onPressed={onBook}
            testId={`serviceCatalogAction_${id}`}
          />
        </div>
      </div>
    </CorvaneSurfaceCard>
  );
}
