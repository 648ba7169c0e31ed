import { ReadableError } from '#core/errors/readable-error.ts';
import { BackgroundWorker } from '#core/media/background-worker.ts';
import { ApiConnectionException } from '../client/errors.ts';
import type { VideoPart, VideoPartsRequest } from './video-parts.ts';

/** Works out the checksum of a whole video in a worker. */
export async function hashVideo(file: Blob): Promise<string> {
  const worker = new BackgroundWorker<Blob, string>(
    new Worker(new URL('./hash-file.worker.ts', import.meta.url), { type: 'module' }),
  );
  try {
    return await worker.ask(file);
  } catch (error) {
    throw unreadable(error);
  } finally {
    worker.close();
  }
}

/** Goes through a video part by part in a worker, on to the next one only when it is asked for. */
export async function* readVideoUploadParts(request: VideoPartsRequest): AsyncGenerator<VideoPart> {
  const worker = new BackgroundWorker<VideoPartsRequest, VideoPart | undefined>(
    new Worker(new URL('./video-parts.worker.ts', import.meta.url), { type: 'module' }),
  );
  try {
    for (let part = await worker.ask(request); part; part = await worker.ask(request)) yield part;
  } catch (error) {
    throw unreadable(error);
  } finally {
    worker.close();
  }
}

/** Fails like the reading of a video does, if this piece of it can't be read any more. */
export async function requireReadable(piece: Blob) {
  try {
    await piece.slice(-1).arrayBuffer();
  } catch (error) {
    throw unreadable(error);
  }
}

/** Once a file is changed or removed, the browser refuses to read on. */
const unreadable = (cause: unknown) =>
  cause instanceof ApiConnectionException
    ? cause
    : new ReadableError('读取待发送视频失败，请重新选择视频', { cause });
