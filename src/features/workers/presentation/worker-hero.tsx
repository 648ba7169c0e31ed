/*
 * Pages through a technician's photographs, with a counter and dots that follow the carousel.
 * `heroPhotos` decides which pictures there are and in what order. A photograph is first requested
 * when it is shown or next to the shown one, and then stays mounted. Once loaded, it reports its
 * proportions to the styles and leaves a tiny blurred copy on a canvas behind it.
 */
import useEmblaCarousel from 'embla-carousel-react';
import { type Ref, useEffect, useRef, useState } from 'react';
import type { CustomerWorkerModel } from '#api/customer-workers-models.ts';
import { ImageView } from '#shared/ui/images/image-view.tsx';
import { CorvaneEmptyImage } from '#shared/ui/states/corvane-empty.tsx';
import { CorvaneSkeleton } from '#shared/ui/states/corvane-skeleton.tsx';
import styles from './worker-hero.module.css';

/**
 * With more photographs the dots start over: of ten, the ninth has index 8, and 8 % 7 lights the
 * second dot. The counter still says 9/10.
 */
const mostDots = 7;

/** The technician's photographs, to be paged round and round. They can be pulled open (`hero-stretch.ts`). */
export function WorkerHero({ worker, ref }: { worker: CustomerWorkerModel; ref: Ref<HTMLDivElement> }) {
  const photos = heroPhotos(worker);
  // A single photograph has nothing to go round to, so it also gets no dots and no tab stop.
  const [view, gallery] = useEmblaCarousel({ loop: photos.length > 1 });
  const [shown, setShown] = useState(0);
  // `gallery` is undefined until the carousel exists, and the effect runs again when it does.
  // `reInit` is followed as well, since the selected index may differ after the slides have
  // changed. `off` needs the very function that was given to `on`.
  useEffect(() => {
    const follow = () => setShown(gallery?.selectedScrollSnap() ?? 0);
    gallery?.on('select', follow).on('reInit', follow);
    return () => void gallery?.off('select', follow).off('reInit', follow);
  }, [gallery]);
  const similarity = worker.realPersonSimilarityPercent;

  return (
    <div ref={ref} className={styles.hero}>
      <section
        ref={view}
        className={styles.window}
        aria-label={`${worker.displayName}的照片`}
        tabIndex={photos.length > 1 ? 0 : undefined}
        onKeyDown={({ key }) => {
          if (key === 'ArrowLeft') gallery?.scrollPrev();
          if (key === 'ArrowRight') gallery?.scrollNext();
        }}
      >
        <div className={styles.photos}>
          {photos.map((url, index) => (
            <HeroPhoto
              key={url}
              url={url}
              isShown={index === shown}
              isNear={nearby(index, shown, photos.length)}
            />
          ))}
          {photos.length === 0 && <HeroNote picture text="暂无照片" />}
        </div>
      </section>
      <div className={styles.marks}>
        {similarity !== undefined && <span className={styles.similarity}>{`真人相似度 ${similarity}%`}</span>}
        {photos.length > 0 && <span className={styles.number}>{`${shown + 1}/${photos.length}`}</span>}
        {photos.length > 1 && (
          <span className={styles.dots}>
            {photos.slice(0, mostDots).map((url, index) => (
              <span key={url} className={styles.dot} data-shown={index === shown % mostDots} />
            ))}
          </span>
        )}
      </div>
    </div>
  );
}

/**
 * The avatar comes first and a repeated address is dropped: avatar A with gallery B, A gives A, B.
 * The addresses serve as React keys above, so they have to be unique. A missing avatar is filtered
 * out, and the result may be empty.
 */
export function heroPhotos({ avatarUrl, galleryImages }: CustomerWorkerModel): readonly string[] {
  return [...new Set([avatarUrl ?? '', ...galleryImages.map(({ imageUrl }) => imageUrl)])].filter(Boolean);
}

/** The neighbours are there before the finger turns to them. */
const nearby = (index: number, shown: number, count: number) =>
  [0, 1, count - 1].includes((index - shown + count) % count);

/** At rest it fills its square; pulled open it shows whole, before a blurred copy of itself. */
function HeroPhoto({ url, isShown, isNear }: { url: string; isShown: boolean; isNear: boolean }) {
  const photo = useRef<HTMLImageElement>(null);
  const ground = useRef<HTMLCanvasElement>(null);
  // The object means loaded and holds height divided by width: 800 wide and 1200 high gives 1.5.
  const [state, setState] = useState<'loading' | 'failed' | { readonly ratio: number }>('loading');
  // Remembers that the slide was once near, so paging away doesn't unmount the image. Nearness
  // wraps around: with five photographs and the first shown, the second and the fifth are near.
  const [wasNear, setWasNear] = useState(isNear);
  // Setting state while rendering makes React render again at once; the `wasNear` check keeps this
  // from looping.
  if (isNear && !wasNear) setWasNear(true);

  const show = () => {
    if (!photo.current) return;
    const { naturalWidth, naturalHeight } = photo.current;
    // Not awaited, so the photograph appears without waiting for its blurred copy.
    if (ground.current) void drawBlurred(photo.current, ground.current);
    setState({ ratio: naturalHeight / naturalWidth });
  };
  // Square while loading and after a failure.
  const ratio = typeof state === 'object' ? state.ratio : 1;
  return (
    <div className={styles.slide} style={{ '--ratio': ratio }} aria-hidden={!isShown}>
      <canvas ref={ground} width={24} height={24} className={styles.ground} />
      <div className={styles.shade} />
      {wasNear && state !== 'failed' && (
        <ImageView
          ref={photo}
          source={url}
          fit="cover"
          className={styles.photo}
          onLoaded={show}
          onFailed={() => setState('failed')}
        />
      )}
      {state === 'loading' && (
        <div className={styles.loading} role="img" aria-label="照片加载中">
          <CorvaneSkeleton height="100%" radius={0} />
        </div>
      )}
      {state === 'failed' && <HeroNote text="照片暂未加载" />}
    </div>
  );
}

/**
 * So few pixels that the browser smooths them into a blur: blurring the photograph itself would cost every frame. Nobody
 * sees the copy before they pull the hero open, so the page shows first.
 */
async function drawBlurred(photo: HTMLImageElement, canvas: HTMLCanvasElement) {
  // Waits for an idle moment, but no longer than about two seconds on a page that stays busy.
  await new Promise((idle) => requestIdleCallback(idle, { timeout: 2000 }));
  // Both sizes are passed on, so the copy is squeezed into 24 by 24 whatever the photograph's
  // proportions.
  const { width, height } = canvas;
  // Decodes the photograph outside of the page's thread.
  const small = await createImageBitmap(photo, { resizeWidth: width, resizeHeight: height }).catch(
    () => undefined,
  );
  const context = canvas.getContext('2d');
  // If decoding failed, the canvas simply stays empty; the photograph above it isn't affected.
  if (!small || !context) return;
  context.filter = 'blur(1.5px)';
  // Drawn 28 by 28 from -2, reaching two pixels past each side. The blur fades towards the
  // picture's edges, and this keeps the faded rim outside the canvas.
  context.drawImage(small, -2, -2, width + 4, height + 4);
  // Frees the bitmap's memory now instead of whenever it is collected.
  small.close();
}

/**
 * The picture goes with a technician without photographs; a failed photograph shows the text
 * alone.
 */
const HeroNote = ({ text, picture = false }: { text: string; picture?: boolean }) => (
  <div className={styles.note}>
    {picture && <CorvaneEmptyImage type="files" width={180} height={145} />}
    {text}
  </div>
);
