/*
 * Shows the home's banners in the form that the provider's state calls for: a skeleton, an error
 * with a retry, a fixed slogan for an empty list, a still picture for one banner, or a carousel
 * for several. The carousel turns on a timer, and its select event drives both the dots and which
 * slide can be used. A tap on any banner goes up to the page through onOpen, which decides what it
 * opens.
 */
import { clsx } from 'clsx';
import useEmblaCarousel from 'embla-carousel-react';
import { useEffect, useState } from 'react';
import type { HomeBannerModel } from '#api/home-banners-models.ts';
import { errorText, requestFailures } from '#core/errors/error-text.ts';
import { useProviders, useValue } from '#runtime/providers/index.ts';
import { CorvanePressable } from '#shared/ui/buttons/corvane-pressable.tsx';
import { CorvaneCachedImage } from '#shared/ui/images/corvane-cached-image.tsx';
import { CorvaneErrorState } from '#shared/ui/states/corvane-error-state.tsx';
import { CorvaneSkeleton } from '#shared/ui/states/corvane-skeleton.tsx';
import { CorvaneText } from '#shared/ui/text/corvane-text.tsx';
import { tokens } from '#shared/ui/theme/theme.ts';
import { homeBannersProvider } from '../application/home-banners-controller.ts';
import styles from './home-banners.module.css';

type OnOpen = (banner: HomeBannerModel) => void;

/** The pictures at the top of the home. */
export function HomeBanners({ onOpen }: { onOpen: OnOpen }) {
  const providers = useProviders();
  return useValue(homeBannersProvider).match({
    value: (banners) => {
      const [first] = banners;
      if (!first) return <NoBanners />;
      // Keyed by the count, so a list of another length mounts a new carousel with the first slide
      // selected. Otherwise a shorter list could leave the shown index past its end, with every
      // slide inert.
      if (banners.length > 1) return <Carousel key={banners.length} banners={banners} onOpen={onOpen} />;
      return (
        <div className={styles.frame}>
          <Banner banner={first} onOpen={onOpen} />
        </div>
      );
    },
    error: (error) => (
      <div className={clsx(styles.frame, styles.failure)}>
        <CorvaneErrorState
          compact
          title="轮播图加载失败"
          message={errorText(error, '首页轮播图加载失败，请稍后重试', requestFailures)}
          actionLabel="重试"
          onAction={() => void providers.notifier(homeBannersProvider).reload()}
        />
      </div>
    ),
    // Holds the place with a 16:9 block while there is nothing to show yet.
    loading: () => <CorvaneSkeleton aspectRatio={16 / 9} radius={tokens.cardRadius} />,
  });
}

const NoBanners = () => (
  <div className={clsx(styles.frame, styles.none)}>
    <CorvaneText as="h2" className={styles.title}>
      {'安心到家  专业服务'}
    </CorvaneText>
    <CorvaneText as="p" color="onSurfaceVariant">
      平台认证技师 · 价格透明 · 售后保障
    </CorvaneText>
  </div>
);

/**
 * Milliseconds between two turns, counted anew from the latest change of slide.
 */
const turnEveryMs = 5_000;

/** Goes round without an end, by hand or by itself. */
function Carousel({ banners, onOpen }: { banners: readonly HomeBannerModel[]; onOpen: OnOpen }) {
  const [view, carousel] = useEmblaCarousel({ loop: true });
  // Index of the selected slide. The others are inert, so focus and taps reach only this one, and
  // the dot with the same index is marked.
  const [shown, setShown] = useState(0);
  useEffect(() => {
    // Embla gives no carousel until the view element is attached; the effect runs again once it
    // does.
    if (!carousel) return;
    const turn = () => {
      // A turn that falls due while a finger rests on the picture is skipped, not put off: the
      // next try comes a full interval later.
      const isHeld = carousel.internalEngine().dragHandler.pointerDown();
      // What lies beneath another page, another tab or the splash is inert.
      const isCovered = carousel.rootNode().closest('[inert]') !== null;
      if (!isHeld && !isCovered) carousel.scrollNext();
    };
    let turns = setInterval(turn, turnEveryMs);
    carousel.on('select', () => {
      setShown(carousel.selectedScrollSnap());
      // Or the banner that somebody has just swiped to could go from under their finger.
      clearInterval(turns);
      // A swipe 4 seconds into the interval therefore puts the next turn at 9 seconds, not at 5.
      // Turns made by the timer pass through here as well.
      turns = setInterval(turn, turnEveryMs);
    });
    // Clears whichever timer is current, because turns is reassigned at every selection.
    return () => clearInterval(turns);
  }, [carousel]);

  return (
    <div className={styles.frame}>
      <div ref={view} className={styles.view} data-testid="homeBannerPageView">
        <div className={styles.slides}>
          {banners.map((banner, index) => (
            <div key={banner.id} className={styles.slide} inert={index !== shown}>
              <Banner banner={banner} onOpen={onOpen} />
            </div>
          ))}
        </div>
      </div>
      <div className={styles.dots} aria-hidden={true}>
        {banners.map(({ id }, index) => (
          <span key={id} className={clsx(styles.dot, index === shown && styles.current)} />
        ))}
      </div>
    </div>
  );
}

/**
 * The spoken label leaves out empty parts: a subtitle of spaces trims to nothing, so only the
 * title is read, without a trailing comma.
 */
function Banner({ banner, onOpen }: { banner: HomeBannerModel; onOpen: OnOpen }) {
  const { title, subtitle, imageUrl } = banner;
  return (
    <CorvanePressable
      className={styles.banner}
      semanticLabel={[title, subtitle?.trim()].filter(Boolean).join('，')}
      onPressed={() => onOpen(banner)}
    >
      <CorvaneCachedImage
        url={imageUrl}
        fit="contain"
        errorWidget={<span className={styles.missing}>图片暂不可用</span>}
      />
    </CorvanePressable>
  );
}
