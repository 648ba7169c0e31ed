/*
 * Shows the pictures sent along with a feedback or a report, first as small squares and, after a
 * tap, in a gallery. Both go through the same attachment provider with the same keys, so the small
 * and the large picture share one source. Nothing is downloaded by the components themselves.
 */
import { type Navigator, useRoute } from '#runtime/navigation/index.ts';
import { type Providers, useProviders, useValue } from '#runtime/providers/index.ts';
import { CorvanePressable } from '#shared/ui/buttons/corvane-pressable.tsx';
import { CorvaneImageViewer } from '#shared/ui/gallery/corvane-image-viewer.tsx';
import { CorvaneIcon } from '#shared/ui/icons/corvane-icon.tsx';
import { CorvaneImage } from '#shared/ui/images/corvane-image.tsx';
import { CorvaneSkeleton } from '#shared/ui/states/corvane-skeleton.tsx';
import { type AttachmentKey, attachmentProvider } from '../application/feedback.ts';
import styles from './attachment-picture.module.css';

interface AttachmentPictureProps {
  attachment: AttachmentKey;
  /**
   * Width and height of the square in pixels, the same while loading, on failure and with the
   * picture, so the layout doesn't jump.
   */
  size: number;
}

/** A picture that only its sender and the platform may see. */
export function AttachmentPicture({ attachment, size }: AttachmentPictureProps) {
  // The value is looked at before the error, so a picture that is there wins over a failure.
  const { value, hasError } = useValue(attachmentProvider(attachment));
  return (
    <span className={styles.picture} style={{ width: size, height: size }}>
      {value ? (
        <CorvaneImage image={value} radius={8} />
      ) : hasError ? (
        <CorvaneIcon icon="image" size={24} color="textTertiary" />
      ) : (
        <CorvaneSkeleton />
      )}
    </span>
  );
}

/** All pictures of a feedback or a report; a tap shows them large. */
export function AttachmentPictures({ attachments }: { attachments: readonly AttachmentKey[] }) {
  // Both hooks have to run here during rendering; the tap handler only passes their results on.
  const providers = useProviders();
  const route = useRoute();
  return (
    <div className={styles.pictures}>
      {attachments.map((attachment, index) => (
        <CorvanePressable
          key={attachment.id}
          onPressed={() => void showLarge(providers, route, attachments, index)}
          semanticLabel={`查看第 ${index + 1} 张图片`}
        >
          <AttachmentPicture attachment={attachment} size={88} />
        </CorvanePressable>
      ))}
    </div>
  );
}

/**
 * Hands the gallery a function for each picture, so an outcome is asked for only when the gallery
 * calls it. The order is kept, which makes `index` point at the picture that was tapped.
 */
const showLarge = (
  providers: Providers,
  navigator: Navigator,
  attachments: readonly AttachmentKey[],
  index: number,
) =>
  CorvaneImageViewer.showMemoryGallery(
    navigator,
    attachments.map((attachment) => () => providers.outcome(attachmentProvider(attachment))),
    index,
  );
