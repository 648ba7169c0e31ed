import { useEffect, useMemo, useState } from 'react';
import { useProviders } from '#runtime/providers/index.ts';
import { type PhotoDraft, photoDraftsProvider } from '#shared/application/photo-drafts.ts';
import { type PickedPhotosOptions, usePickedPhotos } from './use-picked-photos.ts';

interface PhotoDraftOptions extends Omit<PickedPhotosOptions, 'initial'> {
  /** What it is about. */
  readonly key: string;
  /** What it begins with: what was kept of it, by `photoDraftProvider`. */
  readonly begun: PhotoDraft | undefined;
  /** Closes the form: what it shows had arrived before the app was killed, which is known only now. */
  readonly onFoundSent?: () => void;
}

/**
 * The words and photos of a form while somebody fills it in. Each change is kept on the device until `forget` is called.
 */
export function usePhotoDraft({ key, begun, onFoundSent, ...options }: PhotoDraftOptions) {
  const drafts = useProviders().read(photoDraftsProvider);
  const [text, setText] = useState(begun?.text ?? '');
  const photos = usePickedPhotos({ ...options, initial: begun?.photos });
  const content = useMemo(() => ({ text, photos: photos.all }), [text, photos.all]);
  const [initial] = useState(content);
  useEffect(() => {
    if (content !== initial) drafts?.keep(key, content);
  }, [drafts, key, content, initial]);
  useEffect(
    () => drafts?.listenToFound((found) => found === key && onFoundSent?.()),
    [drafts, key, onFoundSent],
  );
  return { text, setText, photos, forget: () => drafts?.remove(key) };
}
