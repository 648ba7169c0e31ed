import { ReadableError } from '#core/errors/readable-error.ts';
import { withTimeLimit } from '#core/errors/time-limit.ts';
import { encodedSize } from './encoded-size.ts';

const cover = { format: 'jpeg', maximumSide: 720 } as const;

/** The first picture of a video, as a JPEG. Fails if this device can't play the video. */
export async function videoCover(file: Blob): Promise<Blob> {
  const video = document.createElement('video');
  video.muted = true;
  video.playsInline = true;
  video.preload = 'auto';
  video.src = URL.createObjectURL(file);
  try {
    await withTimeLimit(12_000, showsPicture(video));
    const { width, height } = encodedSize({ width: video.videoWidth, height: video.videoHeight }, cover);
    const canvas = new OffscreenCanvas(width, height);
    canvas.getContext('2d')?.drawImage(video, 0, 0, width, height);
    return await canvas.convertToBlob({ type: 'image/jpeg', quality: 0.82 });
  } finally {
    URL.revokeObjectURL(video.src);
    video.removeAttribute('src');
    video.load();
  }
}

/** The picture that stands for a chosen video: the album's own, or else its first one. Without any it fails so. */
export async function coverOfChosen(
  { file, cover }: { readonly file: Blob; readonly cover?: Uint8Array | undefined },
  failure: string,
): Promise<Blob> {
  if (cover?.length) return new Blob([cover as Uint8Array<ArrayBuffer>]);
  try {
    return await videoCover(file);
  } catch (cause) {
    throw new ReadableError(failure, { cause });
  }
}

/** A phone decodes the first picture only once it is asked for a moment of the video. */
function showsPicture(video: HTMLVideoElement) {
  return new Promise<void>((resolve, reject) => {
    video.addEventListener('loadeddata', () => {
      video.currentTime = Math.min(0.1, video.duration / 2 || 0);
    });
    video.addEventListener('seeked', () => resolve());
    video.addEventListener('error', () => reject(video.error));
  });
}
