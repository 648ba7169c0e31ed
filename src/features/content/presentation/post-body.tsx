/*
 * Draws the words and pictures of a public post for the cards that share it, and opens the gallery
 * at the tapped picture. Addresses are built from media ids by a function that a provider
 * supplies: thumbnails for the grid, originals for the gallery.
 */
import type { PostMediaModel, PostModel } from '#api/social-content-models.ts';
import { useRoute } from '#runtime/navigation/index.ts';
import { useValue } from '#runtime/providers/index.ts';
import { CorvaneImageViewer } from '#shared/ui/gallery/corvane-image-viewer.tsx';
import { CorvaneRowImage } from '#shared/ui/images/corvane-row-image.tsx';
import { publicPostMediaUrlProvider } from '../domain/account-content-repository.ts';
import { CorvanePostMediaGrid } from './corvane-post-media-grid.tsx';
import { CorvanePostText } from './corvane-post-text.tsx';
import styles from './post-body.module.css';

interface PostBodyProps {
  post: PostModel;
  /** The reader looks closer: at the whole text, or at a picture. */
  onOpened?: () => void;
  /**
   * Begins the test ids: 'customerFeed' with post 7 gives customerFeedContent_7 and
   * customerFeedMediaGrid_7.
   */
  testPrefix: string;
}

/** What a technician shows everybody: words and pictures. */
export function PostBody({ post: { id, content, media }, onOpened, testPrefix }: PostBodyProps) {
  const route = useRoute();
  const urlOf = useValue(publicPostMediaUrlProvider);
  const text = content?.trim();
  // Reports the look first, then opens the gallery. The addresses keep the order of media, so the
  // grid's index points to the same picture there.
  const open = (index: number) => {
    onOpened?.();
    void CorvaneImageViewer.showGallery(
      route,
      media.map((item) => urlOf(item.id, 'original')),
      index,
    );
  };
  return (
    <div className={styles.body}>
      {text && <CorvanePostText text={text} onExpanded={onOpened} testId={`${testPrefix}Content_${id}`} />}
      <CorvanePostMediaGrid
        media={media}
        mediaKey={mediaId}
        picture={(item) => <CorvaneRowImage url={urlOf(item.id, 'thumbnail')} />}
        onOpened={open}
        testId={`${testPrefix}MediaGrid_${id}`}
      />
    </div>
  );
}

const mediaId = ({ id }: PostMediaModel) => id;
