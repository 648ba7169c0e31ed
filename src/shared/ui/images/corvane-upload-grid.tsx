import { CorvanePressable } from '../buttons/corvane-pressable.tsx';
import { CorvaneIcon } from '../icons/corvane-icon.tsx';
import { tokens } from '../theme/theme.ts';
import { CorvaneImage } from './corvane-image.tsx';
import styles from './corvane-upload-grid.module.css';
import { type ImageSource, imageKey } from './image-source.ts';

interface CorvaneUploadGridProps {
  images: readonly ImageSource[];
  /** Opens the caller's picker or camera. Missing while the last pictures are still made ready. */
  onAdd: (() => void) | undefined;
  onRemove: (index: number) => void;
  /** With this many pictures the add tile goes. */
  maxCount: number;
  /** False while the pictures are sent: everything still shows, and nothing can be pressed. */
  enabled?: boolean;
  tileSize?: number;
}

/** The pictures that someone has picked to send, and the tile that adds one more. */
export function CorvaneUploadGrid({
  images,
  onAdd,
  onRemove,
  maxCount,
  enabled = true,
  tileSize = 88,
}: CorvaneUploadGridProps) {
  return (
    <div className={styles.grid}>
      {images.map((image, index) => (
        <div key={imageKey(image)} className={styles.tile}>
          <CorvaneImage image={image} width={tileSize} height={tileSize} radius={tokens.radiusMd} />
          <CorvanePressable
            className={styles.remove}
            semanticLabel="删除图片"
            onPressed={enabled ? () => onRemove(index) : undefined}
          >
            <CorvaneIcon icon="close" size={16} />
          </CorvanePressable>
        </div>
      ))}
      {images.length < maxCount && (
        <CorvanePressable
          className={styles.add}
          style={{ width: tileSize, minHeight: tileSize }}
          onPressed={enabled ? onAdd : undefined}
        >
          <CorvaneIcon icon="addImage" />
          添加图片
        </CorvanePressable>
      )}
    </div>
  );
}
