import { clsx } from 'clsx';
import { CorvanePressable } from '#shared/ui/buttons/corvane-pressable.tsx';
import { CorvaneIcon } from '#shared/ui/icons/corvane-icon.tsx';
import { CorvaneImage } from '#shared/ui/images/corvane-image.tsx';
import { type ImageSource, imageKey } from '#shared/ui/images/image-source.ts';
import { tokens } from '#shared/ui/theme/theme.ts';
import styles from './feedback-image-slots.module.css';

interface FeedbackImageSlotsProps {
  /** What the pictures are: "反馈图片". */
  noun: string;
  images: readonly ImageSource[];
  limit: number;
  onPick: (() => void) | undefined;
  onRemove: ((index: number) => void) | undefined;
}

/** The empty slots after so many pictures: one at least while there is room, and three in all to begin with. */
export const emptySlots = (count: number, limit: number) => (count < limit ? Math.max(3 - count, 1) : 0);

/** The pictures picked so far, and slots that say there is room for more. */
export const FeedbackImageSlots = ({ noun, images, limit, onPick, onRemove }: FeedbackImageSlotsProps) => (
  <div className={styles.slots}>
    {images.map((image, index) => (
      <div key={imageKey(image)} className={styles.slot}>
        <CorvaneImage image={image} radius={tokens.radiusMd} />
        <CorvanePressable
          className={styles.remove}
          semanticLabel={`删除第 ${index + 1} 张图片`}
          onPressed={onRemove && (() => onRemove(index))}
        >
          <CorvaneIcon icon="close" size={16} />
        </CorvanePressable>
      </div>
    ))}
    {Array.from({ length: emptySlots(images.length, limit) }, (_, index) => images.length + index).map(
      (place) => {
        const isNext = place === images.length;
        return (
          <CorvanePressable
            key={place}
            className={clsx(styles.slot, styles.empty, !isNext && styles.spare)}
            semanticLabel={`添加第 ${place + 1} 张${noun}`}
            onPressed={onPick}
          >
            <svg className={styles.outline} aria-hidden={true}>
              <rect />
            </svg>
            <CorvaneIcon icon="image" size={28} />
            {isNext && '上传图片'}
          </CorvanePressable>
        );
      },
    )}
  </div>
);
