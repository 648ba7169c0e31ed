import type { ReactNode } from 'react';
import { useValue } from '#runtime/providers/index.ts';
import { type PhotoDraft, photoDraftProvider } from '#shared/application/photo-drafts.ts';

interface WithPhotoDraftProps {
  /** What the form is about. */
  draftKey: string;
  children: (begun: PhotoDraft | undefined) => ReactNode;
}

/** Draws a form with what was kept of it. That lies on the device, and takes no time that anybody sees. */
export function WithPhotoDraft({ draftKey, children }: WithPhotoDraftProps) {
  const { value, loading } = useValue(photoDraftProvider(draftKey));
  return loading ? null : children(value);
}
