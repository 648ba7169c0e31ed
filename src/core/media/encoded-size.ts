import type { ImageEncoding } from './image-encoder.ts';

interface Size {
  readonly width: number;
  readonly height: number;
}

/** The longest side of a WebP. The browser silently cuts off the rest, such as the end of a long screenshot. */
const longestWebpSide = 16_383;

/** The size that a picture is encoded in: never larger than it is. */
export function encodedSize(
  { width, height }: Size,
  {
    format,
    minimumSide = Number.POSITIVE_INFINITY,
    maximumSide = Number.POSITIVE_INFINITY,
  }: Pick<ImageEncoding, 'format' | 'minimumSide' | 'maximumSide'>,
): Size {
  const longestSide = format === 'webp' ? Math.min(maximumSide, longestWebpSide) : maximumSide;
  const scale = Math.min(1, minimumSide / Math.min(width, height), longestSide / Math.max(width, height));
  return { width: Math.round(width * scale), height: Math.round(height * scale) };
}
