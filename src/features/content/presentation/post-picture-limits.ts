/*
 * Sets the side and quality limits for pictures in posts.
 */
import type { PictureLimits } from '#core/media/album.ts';

export const postPictureLimits: PictureLimits = { maximumSide: 2400, quality: 92 };
