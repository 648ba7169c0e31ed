import type { CSSProperties } from 'react';

/**
 * The style of an element that shows the first of some pictures that loads. In the rows of a long list a small face
 * costs half as much this way as an `<img>`. The pictures say nothing that isn't written beside them.
 */
export const pictureBackground = (...urls: readonly (string | null | undefined)[]): CSSProperties => ({
  backgroundImage: urls
    .map((url) => url?.trim())
    .filter((url) => url)
    .map((url) => `url(${JSON.stringify(url)})`)
    .join(),
});
