import { clsx } from 'clsx';
import { type CSSProperties, type ReactNode, useState } from 'react';
import { CorvaneIcon } from '../icons/corvane-icon.tsx';
import styles from './corvane-image.module.css';
import { ImageBox, type ImageBoxProps } from './image-box.tsx';
import { type ImageSource, imageKey } from './image-source.ts';
import { ImageView } from './image-view.tsx';

interface CorvaneImageProps extends ImageBoxProps {
  image: ImageSource;
  fit?: CSSProperties['objectFit'];
  radius?: number;
  /** Shown for a picture that can't be loaded. */
  errorWidget?: ReactNode;
}

/** A picture that is already on the device: `<CorvaneImage image={file} width={88} height={88} radius={12} />`. */
export function CorvaneImage({ image, fit = 'cover', radius, errorWidget, ...frame }: CorvaneImageProps) {
  const key = imageKey(image);
  const [failedKey, setFailedKey] = useState<string>();
  return (
    <ImageBox borderRadius={radius} {...frame}>
      {failedKey === key ? (
        (errorWidget ?? (
          <div className={clsx(styles.ground, styles.missing)}>
            <CorvaneIcon icon="image" />
          </div>
        ))
      ) : (
        <ImageView
          key={key}
          className={styles.picture}
          source={image}
          fit={fit}
          onFailed={() => setFailedKey(key)}
        />
      )}
    </ImageBox>
  );
}
