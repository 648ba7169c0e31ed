import { ApiConnectionException } from '#api/client/errors.ts';
import { fetchedAhead } from '#runtime/fetch-ahead.ts';
import { BackgroundWorker } from './background-worker.ts';
import type { UploadImageFormat } from './upload-image.ts';

export interface ImageEncoding {
  readonly format: UploadImageFormat;
  /** The shorter side becomes as long as this. A smaller picture keeps its size. */
  readonly minimumSide?: number;
  /** The longer side becomes no longer than this. */
  readonly maximumSide?: number;
  /** From 0 to 100. */
  readonly quality: number;
}

/** Encodes one picture, as often as needed. */
export interface ImageEncoder {
  encode(encoding: ImageEncoding): Promise<Uint8Array<ArrayBuffer>>;
  close(): void;
}

/** This browser can't write the format. */
export class UnsupportedImageFormat extends Error {
  override readonly name = 'UnsupportedImageFormat';
}

export interface ImageEncoderRequest extends ImageEncoding {
  /** Always the same one: the worker decodes it once. */
  readonly picture: Blob;
}

export interface EncodedImage {
  readonly bytes: Uint8Array<ArrayBuffer>;
  readonly type: string;
}

/** All work with pixels happens in a worker of the picture's own. */
export function openImageEncoder(picture: Blob): ImageEncoder {
  const worker = new BackgroundWorker<ImageEncoderRequest, EncodedImage>(
    new Worker(new URL('./image-encoder.worker.ts', import.meta.url), { type: 'module' }),
  );
  return {
    encode: async (encoding) => {
      const { bytes, type } = await worker.ask({ ...encoding, picture });
      // A canvas silently falls back to PNG.
      if (type !== `image/${encoding.format}`) throw new UnsupportedImageFormat(encoding.format);
      return bytes;
    },
    close: () => worker.close(),
  };
}

// The browser keeps the code of a worker that ran once. So pictures can also be chosen without a network.
fetchedAhead(async () => {
  const encoder = openImageEncoder(new Blob());
  try {
    await encoder.encode({ format: 'jpeg', quality: 0 });
  } catch (error) {
    // An empty picture can't be read, of course.
    if (error instanceof ApiConnectionException) throw error;
  } finally {
    encoder.close();
  }
});
