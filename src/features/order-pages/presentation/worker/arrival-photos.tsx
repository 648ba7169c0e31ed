/*
 * Draws a row of slots for photos, first the ones taken and then empty ones up to the maximum. The
 * files belong to the caller: taking and removing go out through `onTaken`-style callbacks, and
 * the card changes when new `photos` come in. The counter in the heading, the empty slots and the
 * hint below share one constant, so they agree on the limit.
 */
import { CorvanePressable } from '#shared/ui/buttons/corvane-pressable.tsx';
import { CorvaneIcon } from '#shared/ui/icons/corvane-icon.tsx';
import { CorvaneImage } from '#shared/ui/images/corvane-image.tsx';
import { imageKey } from '#shared/ui/images/image-source.ts';
import { CorvaneSurfaceCard } from '#shared/ui/surfaces/corvane-surface-card.tsx';
import { CorvaneText } from '#shared/ui/text/corvane-text.tsx';
import { CorvaneFulfillmentIcon } from '../corvane-fulfillment-icon.tsx';
import styles from './arrival-photos.module.css';
import { FulfillmentSectionTitle } from './fulfillment-section-title.tsx';

/**
 * Changing this moves the counter, the number of empty slots and the hint together. With two
 * photos, 3 - 2 leaves one empty slot; with three there is none left to press.
 */
export const maximumArrivalPhotos = 3;

interface ArrivalPhotosProps {
  photos: readonly File[];
  /**
   * Called by whichever empty slot is pressed, so a new photo isn't tied to the slot that was
   * touched.
   */
  onTake: (() => void) | undefined;
  /**
   * Gets the place in `photos` counted from 0, while the label that is read aloud counts from 1.
   */
  onRemove: ((index: number) => void) | undefined;
}

/** The photos that show where the technician stands, each in its slot. */
export const ArrivalPhotos = ({ photos, onTake, onRemove }: ArrivalPhotosProps) => (
  <CorvaneSurfaceCard padding={16}>
    <FulfillmentSectionTitle
      icon="camera"
      title="现场照片"
      trailing={`${photos.length} / ${maximumArrivalPhotos}`}
    />
    <CorvaneText as="p" variant="secondary">
      拍摄门牌、楼栋入口或服务现场，注意避开客户隐私。
    </CorvaneText>
    <div className={styles.slots}>
      {photos.map((photo, index) => (
        <div key={imageKey(photo)} className={styles.slot}>
          <CorvaneImage image={photo} radius={12} />
          <CorvanePressable
            className={styles.remove}
            semanticLabel={`删除第 ${index + 1} 张照片`}
            onPressed={onRemove && (() => onRemove(index))}
          >
            <CorvaneIcon icon="close" size={16} />
          </CorvanePressable>
        </div>
      ))}
      {Array.from({ length: maximumArrivalPhotos - photos.length }, (_, index) => {
        // True for one slot at most, and for none once a photo exists: an empty card shows one
        // camera slot and two plain ones, a card with one photo shows two plain ones.
        const isFirst = photos.length === 0 && index === 0;
        return (
          <CorvanePressable
            // biome-ignore lint/suspicious/noArrayIndexKey: a slot is its place
            key={index}
            className={styles.slot}
            data-first={isFirst}
            onPressed={onTake}
          >
            {isFirst ? <CorvaneFulfillmentIcon name="camera" size={28} /> : <CorvaneIcon icon="add" />}
            {isFirst ? '拍摄照片' : '添加照片'}
          </CorvanePressable>
        );
      })}
    </div>
    <CorvaneText as="p" variant="secondary">
      至少上传 1 张，最多 {maximumArrivalPhotos} 张
    </CorvaneText>
  </CorvaneSurfaceCard>
);
