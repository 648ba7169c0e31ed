/*
 * Opens full-screen picture viewers and a draggable media surface from buttons. A table maps
 * labels to functions returning a promise, and the press handler writes one message before opening
 * and another after that promise resolves. The entries cover a small gallery, a long one, a
 * picture that loads on the second attempt and data that is no picture.
 */
import { useRoute } from '#runtime/navigation/index.ts';
import { CorvaneButton } from '#shared/ui/buttons/corvane-button.tsx';
import { CorvaneDismissibleMediaSurface } from '#shared/ui/gallery/corvane-dismissible-media-surface.tsx';
import { CorvaneImageViewer } from '#shared/ui/gallery/corvane-image-viewer.tsx';
import { CorvaneMediaCloseButton } from '#shared/ui/images/corvane-media-overlay-button.tsx';
import { CorvaneToast } from '#shared/ui/toast/corvane-toast.ts';
import hills from '../pictures/hills.svg?no-inline';
import moon from '../pictures/moon.svg?no-inline';
import tea from '../pictures/tea.svg?no-inline';
import { type KitSection, Sample, useOutcome } from './kit-page.tsx';

const pictures = [hills, tea, moon];

/** Brings nothing at the first try. */
function unsteadyLoader() {
  // The count lives in the closure, so each loader fails once on its own. The first call rejects;
  // the second and later ones fetch the picture and return it as a blob.
  let tries = 0;
  return async () => {
    tries += 1;
    if (tries === 1) throw new Error('No network');
    return (await fetch(tea)).blob();
  };
}

function Gallery() {
  const route = useRoute();
  const [outcome, show] = useOutcome();

  const openings: Record<string, () => Promise<unknown>> = {
    三张图片: () =>
      CorvaneImageViewer.showGallery(route, pictures, 0, {
        // The viewer's index counts from zero, so long-pressing the first picture reports 1.
        onImageLongPress: (index) => CorvaneToast.info(`长按了第 ${index + 1} 张`),
      }),
    // Twelve distinct names share three pictures in rotation: the remainder runs 0, 1, 2 and
    // repeats, so entry 6 is the hills again. It stays within the array, which justifies the cast
    // to string.
    十二张图片: () =>
      CorvaneImageViewer.showNetworkGallery(
        route,
        Array.from({ length: 12 }, (_, index) => `kit:${index}`),
        Array.from({ length: 12 }, (_, index) => pictures[index % 3] as string),
        6,
      ),
    // The loader is created on each press, so reopening starts with a failure again.
    要加载的图片: () => CorvaneImageViewer.showMemoryGallery(route, [unsteadyLoader()]),
    // Three bytes are not a decodable image, so this entry shows what the viewer does with a
    // broken one.
    打不开的图片: () => CorvaneImageViewer.showGallery(route, [new Uint8Array([1, 2, 3])]),
    可以拖走的媒体: () => route.push(<Media />, { kind: 'overlay' }),
  };

  return (
    <>
      <Sample name="outcome">{outcome}</Sample>
      <Sample name="CorvaneImageViewer, CorvaneDismissibleMediaSurface">
        {Object.entries(openings).map(([label, open]) => (
          <CorvaneButton
            key={label}
            type="outlined"
            label={label}
            onPressed={async () => {
              // Written before the await, so it can be read while the viewer is up. If opening
              // rejects, this text stays.
              show('打开了');
              await open();
              show('关闭了');
            }}
          />
        ))}
      </Sample>
    </>
  );
}

/**
 * Gets the route from the hook where it is mounted, so its close button needs nothing from the
 * opener.
 */
function Media() {
  const route = useRoute();
  return (
    <CorvaneDismissibleMediaSurface
      overlay={
        <div style={{ padding: 16 }}>
          <CorvaneMediaCloseButton onPressed={() => route.close()} />
        </div>
      }
    >
      <img src={hills} alt="视频画面" style={{ width: '100%', height: '100%', objectFit: 'contain' }} />
    </CorvaneDismissibleMediaSurface>
  );
}

export const gallerySection: KitSection = { id: 'gallery', title: '全屏图片', Pieces: Gallery };
