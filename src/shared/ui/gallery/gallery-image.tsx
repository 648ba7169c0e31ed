import { type Ref, useState } from 'react';
import { useLoaded } from '#runtime/use-loaded.ts';
import { CorvaneButton } from '../buttons/corvane-button.tsx';
import { CorvaneIcon } from '../icons/corvane-icon.tsx';
import type { ImageSource } from '../images/image-source.ts';
import { ImageView } from '../images/image-view.tsx';
import { CorvaneCircularProgress } from '../states/corvane-circular-progress.tsx';
import styles from './gallery-image.module.css';

/** Brings a picture when it is asked to, since not all of them are at hand. */
export type ImageLoader = () => Promise<Blob | Uint8Array>;

interface GalleryImageProps<Picture> {
  picture: Picture;
  label: string;
  photo: Ref<HTMLImageElement>;
}

/** A picture that fits whole into the page. */
export function GalleryImage({ picture, label, photo }: GalleryImageProps<ImageSource>) {
  const [phase, setPhase] = useState<'loading' | 'shown' | 'failed'>('loading');
  if (phase === 'failed') return <GalleryLoadFailure />;
  return (
    <>
      {phase === 'loading' && <GalleryProgress />}
      <ImageView
        ref={photo}
        className={styles.photo}
        source={picture}
        fit="contain"
        alt={label}
        onLoaded={() => setPhase('shown')}
        onFailed={() => setPhase('failed')}
      />
    </>
  );
}

/** The same for a picture that has to be brought first; who lost the network can ask again. */
export function LoadedGalleryImage({ picture: load, label, photo }: GalleryImageProps<ImageLoader>) {
  const { value, hasFailed, retry } = useLoaded<Blob | Uint8Array>(load);
  if (hasFailed) return <GalleryLoadFailure onRetry={retry} />;
  if (!value) return <GalleryProgress />;
  return <GalleryImage picture={value} label={label} photo={photo} />;
}

function GalleryProgress() {
  return (
    <div className={styles.middle}>
      <CorvaneCircularProgress size={24} strokeWidth={2} color="#ffffff" className={styles.progress} />
    </div>
  );
}

function GalleryLoadFailure({ onRetry }: { onRetry?: () => void }) {
  return (
    <div className={styles.middle}>
      <CorvaneIcon icon="image" size={40} color="#ffffffb3" label="图片加载失败" />
      {onRetry && (
        <CorvaneButton type="text" label="重新加载" foregroundColor="#ffffff" onPressed={onRetry} />
      )}
    </div>
  );
}
