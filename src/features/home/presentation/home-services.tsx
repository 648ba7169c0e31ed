/*
 * Shows the first four services of the shared catalogue as shortcuts, with a heading that leads to
 * the full list. A tapped shortcut goes up through onOpen, so this section doesn't know what
 * follows. The catalogue's state picks between shortcuts, an empty message, an error and
 * skeletons. Both the error state and the button below the content reload the same catalogue
 * provider, which the home page also reads when a banner is tapped.
 */
import type { ServiceItemModel } from '#api/service-catalog-models.ts';
import { serviceCatalogProvider } from '#features/service-catalog/providers.ts';
import { openServices } from '#features/service-catalog/routes.ts';
import { useRoute } from '#runtime/navigation/index.ts';
import { useProviders, useValue } from '#runtime/providers/index.ts';
import { CorvaneButton } from '#shared/ui/buttons/corvane-button.tsx';
import { CorvanePressable } from '#shared/ui/buttons/corvane-pressable.tsx';
import { CorvaneCachedImage } from '#shared/ui/images/corvane-cached-image.tsx';
import { CorvaneFetchErrorState } from '#shared/ui/states/corvane-fetch-error-state.tsx';
import { CorvaneSkeleton } from '#shared/ui/states/corvane-skeleton.tsx';
import { CorvaneSurfaceCard } from '#shared/ui/surfaces/corvane-surface-card.tsx';
import { CorvaneText } from '#shared/ui/text/corvane-text.tsx';
import { tokens } from '#shared/ui/theme/theme.ts';
import { HomeMessage, HomeSectionHeading } from './home-section.tsx';
import styles from './home-services.module.css';

/**
 * Used for the shortcuts and for their skeletons, so that both fill the same number of places.
 */
const shortcutCount = 4;

/** The first services, and the way to all of them. */
export function HomeServices({ onOpen }: { onOpen: (service: ServiceItemModel) => void }) {
  const providers = useProviders();
  const route = useRoute();
  const services = useValue(serviceCatalogProvider);
  // Goes through the notifier of the shared catalogue, so the new result reaches its other readers
  // too, not just this card.
  const reload = () => void providers.notifier(serviceCatalogProvider).reload();
  return (
    <CorvaneSurfaceCard padding={12} testId="homeServicesCard">
      <HomeSectionHeading
        title="服务项目"
        onMore={() => void openServices(route)}
        testId="homeMoreServices"
      />
      {services.match({
        // An empty catalogue is a successful answer and gets a message without a button. Otherwise
        // the catalogue's own order decides which services appear: of ten, the first four are
        // shown, and a list of two gives two shortcuts.
        value: (items) =>
          items.length === 0 ? (
            <HomeMessage type="content" title="暂无服务项目" />
          ) : (
            <div className={styles.shortcuts}>
              {items.slice(0, shortcutCount).map((service) => (
                <Shortcut key={service.id} service={service} onOpen={onOpen} />
              ))}
            </div>
          ),
        // The whole content gives way to this error. The button further down is for the other
        // case, where a value and an error are there together: the services stay in sight, and
        // while a reload is running the button has no handler, so a second tap can't start
        // another.
        error: (error) => (
          <div className={styles.failure}>
            <CorvaneFetchErrorState compact error={error} title="服务项目加载失败" onRetry={reload} />
          </div>
        ),
        loading: () => <ShortcutSkeletons />,
      })}
      {services.hasValue && services.hasError && (
        <CorvaneButton
          type="text"
          label="服务项目更新失败，点击重试"
          onPressed={services.loading ? undefined : reload}
        />
      )}
    </CorvaneSurfaceCard>
  );
}

function Shortcut({
  service,
  onOpen,
}: {
  /**
   * Handed back whole on a tap, because the page books with the service itself and not with its
   * id.
   */
  service: ServiceItemModel;
  onOpen: (service: ServiceItemModel) => void;
}) {
  return (
    <CorvanePressable className={styles.shortcut} onPressed={() => onOpen(service)}>
      <CorvaneCachedImage
        className={styles.picture}
        url={service.coverImageUrl}
        height="auto"
        borderRadius={tokens.radiusLg}
        testId={`homeServiceImage_${service.id}`}
      />
      <CorvaneText maxLines={2} className={styles.name}>
        {service.name}
      </CorvaneText>
    </CorvanePressable>
  );
}

/**
 * Announced as one loading status. The blocks use the shortcut's own class and a square picture,
 * which keeps the layout close to that of the loaded services.
 */
const ShortcutSkeletons = () => (
  <div className={styles.shortcuts} role="status" aria-label="服务项目加载中">
    {Array.from({ length: shortcutCount }, (_, place) => (
      // biome-ignore lint/suspicious/noArrayIndexKey: the blocks never change
      <div key={place} className={styles.shortcut}>
        <CorvaneSkeleton aspectRatio={1} radius={tokens.radiusLg} />
        <span className={styles.nameSkeleton}>
          <CorvaneSkeleton width="72%" height={12} />
        </span>
      </div>
    ))}
  </div>
);
