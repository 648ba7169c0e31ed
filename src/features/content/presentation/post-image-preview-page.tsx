import { useState } from 'react';
import { useRoute } from '#runtime/navigation/index.ts';
import { showCorvaneCupertinoActionSheet } from '#shared/ui/dialogs/show-corvane-cupertino-action-sheet.tsx';
import { CorvaneImageGalleryViewer } from '#shared/ui/gallery/corvane-image-gallery-viewer.tsx';

interface PostImagePreviewPageProps {
  pictures: readonly File[];
  initialIndex: number;
  /** The picture is to go from the post as well. */
  onRemoved: (index: number) => void;
}

/** The pictures of a post that isn't sent yet, full screen. Those that don't please can go. */
export function PostImagePreviewPage({ pictures, initialIndex, onRemoved }: PostImagePreviewPageProps) {
  const route = useRoute();
  const [shown, setShown] = useState({ pictures, index: initialIndex });

  const remove = async (index: number) => {
    const confirmed = await showCorvaneCupertinoActionSheet(
      route,
      [{ value: true, label: '删除', destructive: true }],
      { title: '要删除这张照片吗？' },
    );
    if (!confirmed) return;
    onRemoved(index);
    const left = shown.pictures.filter((_, place) => place !== index);
    if (left.length === 0) route.close();
    else setShown({ pictures: left, index: Math.min(index, left.length - 1) });
  };
  return (
    <CorvaneImageGalleryViewer
      key={shown.pictures.length}
      pictures={shown.pictures}
      initialIndex={shown.index}
      onRemove={(index) => void remove(index)}
    />
  );
}
