/*
 * Lets a person move and zoom a picture under a frame of a chosen shape, and closes the route with
 * the part that was cut out. The cropper reports the framed area on each change into a ref, and
 * the confirm button reads that ref when it cuts. The chosen shape, the offset and the zoom are
 * state, since the cropper is drawn from them. Failures to load, show or cut the picture share one
 * way out: a toast, then closing without a result.
 */
import { useRef, useState } from 'react';
import Cropper from 'react-easy-crop';
import 'react-easy-crop/react-easy-crop.css';
import type { PickedMedia } from '#core/media/album.ts';
import { type CropArea, cropPicture } from '#core/media/crop-picture.ts';
import { useRoute } from '#runtime/navigation/index.ts';
import { CorvaneAppBar } from '../ui/bars/corvane-app-bar.tsx';
import { CorvanePage } from '../ui/bars/corvane-page.tsx';
import { CorvaneButton } from '../ui/buttons/corvane-button.tsx';
import { CorvanePressable } from '../ui/buttons/corvane-pressable.tsx';
import { useAction } from '../ui/buttons/use-action.ts';
import { useImageAddress } from '../ui/images/image-source.ts';
import { CorvaneToast } from '../ui/toast/corvane-toast.ts';
import styles from './image-crop-page.module.css';

interface ImageCropPageProps {
  picture: File;
  title: string;
}

/** The shapes that a picture can be cut to; the first one is its own. */
const ratios = { 原比例: undefined, 正方形: 1, '3:2': 3 / 2, '4:3': 4 / 3, '16:9': 16 / 9 } as const;
/**
 * The names serve as keys, as state and as the visible labels, so renaming one changes what the
 * person reads. The buttons follow the order of the object.
 */
type Ratio = keyof typeof ratios;

/** Closes with the part of the picture that the person has moved into the frame. */
export function ImageCropPage({ picture, title }: ImageCropPageProps) {
  const route = useRoute<PickedMedia>();
  // A ref, because the area changes throughout a drag and nothing on the page is drawn from it.
  const area = useRef<CropArea>(undefined);
  const [ratio, setRatio] = useState<Ratio>('正方形');
  // Stands in as a square until the picture has loaded and its real shape is known; 4000 by 3000
  // pixels then gives 1.33. It is used just for the choice whose ratio is `undefined`.
  const [ownRatio, setOwnRatio] = useState(1);
  const [position, setPosition] = useState({ x: 0, y: 0 });
  const [zoom, setZoom] = useState(1);
  const refuse = () => {
    CorvaneToast.info('无法处理所选图片，请重新选择');
    route.close();
  };
  const address = useImageAddress(picture, refuse);
  const finish = useAction(async () => {
    // Until the cropper has reported an area there is nothing to cut, so a tap that comes too
    // early leaves the page open.
    if (area.current) route.close(await cropPicture(picture, area.current));
  }, refuse);

  return (
    <CorvanePage
      appBar={<CorvaneAppBar title={title} backgroundColor="primary" foregroundColor="onPrimary" />}
      backgroundColor="#1f1f1f"
      className={styles.stage}
      bottomBar={
        <footer className={styles.controls}>
          <div className={styles.ratios} role="radiogroup" aria-label="裁剪比例">
            {(Object.keys(ratios) as Ratio[]).map((name) => (
              <CorvanePressable
                key={name}
                className={styles.ratio}
                role="radio"
                aria-checked={name === ratio}
                onPressed={() => setRatio(name)}
              >
                {name}
              </CorvanePressable>
            ))}
          </div>
          <CorvaneButton
            size="large"
            expand
            label="完成"
            loading={finish.isBusy}
            onPressed={() => void finish.run()}
            testId="imageCropConfirm"
          />
        </footer>
      }
    >
      {address && (
        <Cropper
          image={address}
          crop={position}
          zoom={zoom}
          aspect={ratios[ratio] ?? ownRatio}
          onCropChange={setPosition}
          onZoomChange={setZoom}
          onCropAreaChange={(_, pixels) => {
            // The second argument is in pixels of the picture itself; the first, ignored here, is
            // in percent. Cutting needs the pixels, whatever size the picture has on the screen.
            area.current = pixels;
          }}
          onMediaLoaded={({ naturalWidth, naturalHeight }) => setOwnRatio(naturalWidth / naturalHeight)}
          mediaProps={{ alt: '待裁剪的图片', onError: refuse }}
          disableAutomaticStylesInjection
        />
      )}
    </CorvanePage>
  );
}
