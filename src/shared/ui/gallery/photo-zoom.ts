import type { Point } from '#runtime/gestures/velocity.ts';

interface Size {
  width: number;
  height: number;
}

/** The page is drawn `scale` times as large, its upper left corner moved to `x` and `y`. */
export interface Zoom extends Point {
  scale: number;
}

export const unzoomed: Zoom = { scale: 1, x: 0, y: 0 };
export const largestScale = 4;

/** Where a photo may lie: in the middle of its page, and as much as it can in the band that no bar covers. */
export interface PhotoRoom {
  page: Size;
  /** The photo's size on the page, unzoomed; `undefined` until it is loaded. */
  photo: Size | undefined;
  top: number;
  bottom: number;
}

/** The size of a picture that fits whole into a page. */
export function fittedSize(picture: Size, page: Size): Size | undefined {
  if (picture.width === 0 || picture.height === 0) return undefined;
  const scale = Math.min(page.width / picture.width, page.height / picture.height);
  return { width: picture.width * scale, height: picture.height * scale };
}

/** The nearest zoom that leaves no room beside a photo large enough to fill it. */
export function boundedZoom({ scale, x, y }: Zoom, { page, photo, top, bottom }: PhotoRoom): Zoom {
  if (scale <= 1 || !photo) return unzoomed;
  // An unzoomed photo lies in the middle of the page, not of the band: it must not jump when a pinch begins.
  const zoomed = Math.min(1, (scale - 1) * 4);
  return {
    scale,
    x: boundedOffset(x, scale, page.width, photo.width, 0, page.width),
    y: boundedOffset(
      y,
      scale,
      page.height,
      photo.height,
      top * zoomed,
      page.height - (page.height - bottom) * zoomed,
    ),
  };
}

function boundedOffset(
  offset: number,
  scale: number,
  page: number,
  photo: number,
  start: number,
  end: number,
) {
  const margin = ((page - photo) * scale) / 2;
  const most = start - margin;
  const least = end - margin - photo * scale;
  return least > most ? (least + most) / 2 : Math.min(most, Math.max(least, offset));
}

/** The zoom at another scale that leaves what is under `focal` where it is. */
export function scaledAround(focal: Point, zoom: Zoom, scale: number): Zoom {
  const growth = scale / zoom.scale;
  return { scale, x: focal.x - (focal.x - zoom.x) * growth, y: focal.y - (focal.y - zoom.y) * growth };
}
