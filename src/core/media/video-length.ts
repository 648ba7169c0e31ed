import { ReadableError } from '#core/errors/readable-error.ts';
import { withTimeLimit } from '#core/errors/time-limit.ts';

/** In seconds. Fails if this device can't play the video. */
export async function videoLength(file: Blob): Promise<number> {
  const video = document.createElement('video');
  video.preload = 'metadata';
  video.src = URL.createObjectURL(file);
  try {
    return await withTimeLimit(12_000, durationOf(video));
  } catch (cause) {
    throw new ReadableError('视频无法读取，请重新选择', { cause });
  } finally {
    URL.revokeObjectURL(video.src);
    video.removeAttribute('src');
    video.load();
  }
}

/** A recording doesn't always know its length when it begins. The browser finds it at the end. */
export function durationOf(video: HTMLVideoElement): Promise<number> {
  return new Promise((resolve, reject) => {
    const look = () => {
      if (video.error) reject(video.error);
      else if (Number.isFinite(video.duration)) resolve(video.duration);
      else if (video.duration === Number.POSITIVE_INFINITY) video.currentTime = Number.MAX_SAFE_INTEGER;
    };
    for (const event of ['loadedmetadata', 'durationchange', 'error']) video.addEventListener(event, look);
    // A short video may be there already.
    look();
  });
}
