/*
 * Turns a picture file into bytes small enough to upload, with a file name and format to match.
 * Every `prepare` method goes through `#withEncoder`, which waits for its turn in a queue shared
 * by the module, reads the file, opens an encoder and closes it again. `prepare` walks down a list
 * of settings until a byte target is met, while the others encode once with fixed settings. The
 * exported functions wrap results as form parts.
 */
import { ApiConnectionException } from '#api/client/errors.ts';
import type { UploadFilePart } from '#api/client/multipart-form.ts';
import { files } from '#platform/files/index.ts';
import { SerialQueue } from '#runtime/async/serial-queue.ts';
import { type CompressionProfile, compressionProfile } from './compression-profile.ts';
import {
  type ImageEncoder,
  type ImageEncoding,
  openImageEncoder,
  UnsupportedImageFormat,
} from './image-encoder.ts';
import { uploadFileFromPath } from './upload-file.ts';
import {
  ImageUploadCompressionException,
  type PreparedUploadImage,
  preparedUploadImageMultipartFile,
  type UploadImageFormat,
  uploadImageExtensions,
} from './upload-image.ts';

const maxImmediateThumbnailBytes = 24 * 1024;
const pngSignature = [137, 80, 78, 71, 13, 10, 26, 10];

/** One picture at a time: a decoded photo takes 50 MB of memory and more. */
const pictures = new SerialQueue();

interface ImageSources {
  readonly read: (path: string) => Promise<File | undefined>;
  readonly openEncoder: (picture: Blob) => ImageEncoder;
}

/**
 * Prepares images of the app's files for the backend. A failure asks the person for another one, unless the network has
 * lost the code that this takes.
 */
export class UploadImagePreprocessor {
  readonly #sources: ImageSources;

  constructor(sources: ImageSources = { read: files.read, openEncoder: openImageEncoder }) {
    this.#sources = sources;
  }

  /** Within the budget for a source of its size or, if no attempt achieves that, the smallest result. */
  prepare(path: string): Promise<PreparedUploadImage> {
    return this.#withEncoder(path, '图片压缩失败，请重新选择', async (encoder, source) => {
      // Keeps its own text, as `#withEncoder` passes this type on unchanged.
      if (source.size === 0) throw new ImageUploadCompressionException('图片内容为空，请重新选择');
      // JPEG has no transparency, which a PNG may need.
      const format = (await isPng(source, path)) ? 'webp' : 'jpeg';
      const profile = compressionProfile(source.size);
      try {
        return named(path, '', format, await encodeWithin(profile, encoder, format));
      } catch (error) {
        // Only a refused WebP leads on to PNG; a refused JPEG ends as the failure text.
        if (!(error instanceof UnsupportedImageFormat && format === 'webp')) throw error;
        const encoding = { format: 'png', minimumSide: profile.fallbackSide, quality: 100 } as const;
        return named(path, '', 'png', await encoder.encode(encoding));
      }
    });
  }

  prepareThumbnail(path: string) {
    const encoding = { format: 'webp', minimumSide: 720, quality: 78 } as const;
    return this.#encodeOnce(path, '-thumbnail', encoding, '图片缩略图生成失败，请重新选择');
  }

  /** So small that it is part of the message and is shown at once. */
  async prepareImmediateThumbnail(path: string) {
    const encoding = { format: 'webp', minimumSide: 48, quality: 42 } as const;
    const image = await this.#encodeOnce(path, '-immediate', encoding, '图片预览生成失败，请重新选择');
    // Checked when the encoder is already closed and the turn in the queue is over; exactly 24,576
    // bytes still pass.
    if (image.bytes.length > maxImmediateThumbnailBytes) {
      throw new ImageUploadCompressionException('图片预览大小超过限制，请重新选择');
    }
    return image;
  }

  prepareChatImage(path: string) {
    const encoding = { format: 'jpeg', minimumSide: 1280, quality: 80 } as const;
    return this.#encodeOnce(path, '', encoding, '图片压缩失败，请重新选择');
  }

  prepareChatThumbnail(path: string) {
    const encoding = { format: 'jpeg', minimumSide: 320, quality: 55 } as const;
    return this.#encodeOnce(path, '-thumbnail', encoding, '图片缩略图生成失败，请重新选择');
  }

  /**
   * There is no second format here: if the encoder refuses this one, the call fails with
   * `failureText`.
   */
  #encodeOnce(path: string, suffix: string, encoding: ImageEncoding, failureText: string) {
    return this.#withEncoder(path, failureText, async (encoder) =>
      named(path, suffix, encoding.format, await encoder.encode(encoding)),
    );
  }

  #withEncoder(
    path: string,
    failureText: string,
    prepare: (encoder: ImageEncoder, source: File) => Promise<PreparedUploadImage>,
  ) {
    // Reading waits in the queue too, so a picture whose turn has not come holds no file.
    return pictures.run(async () => {
      let encoder: ImageEncoder | undefined;
      try {
        const source = await this.#sources.read(path);
        if (!source) throw new Error('The image is gone');
        encoder = this.#sources.openEncoder(source);
        // Without `await` the encoder would be closed while it still works, and a failure would
        // slip past the `catch`.
        return await prepare(encoder, source);
      } catch (error) {
        // These two already say what the person should know; anything else becomes the cause
        // beneath `failureText`.
        if (error instanceof ImageUploadCompressionException || error instanceof ApiConnectionException)
          throw error;
        throw new ImageUploadCompressionException(failureText, { cause: error });
      } finally {
        // Unset if the file was gone or no encoder could be opened.
        encoder?.close();
      }
    });
  }
}

export const uploadImages = new UploadImagePreprocessor();

/** An image as a file of a form; without `compress` the file goes as it is. */
export async function compressedImageMultipartFile(
  field: string,
  path: string,
  { compress = true } = {},
): Promise<UploadFilePart> {
  if (!compress) return uploadFileFromPath(field, path);
  return preparedUploadImageMultipartFile(field, await uploadImages.prepare(path));
}

export async function thumbnailImageMultipartFile(path: string) {
  return preparedUploadImageMultipartFile('thumbnails', await uploadImages.prepareThumbnail(path));
}

/**
 * Tries the settings in their order and stops at the first result within the target. With a target
 * of 1024 KiB, sizes of 1100, 1050 and 1024 take three tries. If none fits, all are made and the
 * smallest is kept, which need not be the last.
 */
async function encodeWithin(
  { targetBytes, attempts }: CompressionProfile,
  encoder: ImageEncoder,
  format: UploadImageFormat,
) {
  const [first, ...others] = attempts;
  let smallest = await encoder.encode({ format, ...first });
  for (const attempt of others) {
    if (smallest.length <= targetBytes) break;
    const bytes = await encoder.encode({ format, ...attempt });
    if (bytes.length < smallest.length) smallest = bytes;
  }
  return smallest;
}

async function isPng(source: Blob, path: string) {
  // A file shorter than the signature gives fewer bytes; the missing ones are undefined and match
  // nothing.
  const start = new Uint8Array(await source.slice(0, pngSignature.length).arrayBuffer());
  return /\.png$/i.test(path) || pngSignature.every((byte, index) => start[index] === byte);
}

function named(
  path: string,
  suffix: string,
  format: UploadImageFormat,
  bytes: Uint8Array<ArrayBuffer>,
): PreparedUploadImage {
  const name = path.slice(path.lastIndexOf('/') + 1);
  const dot = name.lastIndexOf('.');
  // A dot in first place is no extension: `.photo` stays whole, while `a.b.JPG` becomes `a.b`.
  const base = dot > 0 ? name.slice(0, dot) : name;
  return { bytes, fileName: `${base}${suffix}.${uploadImageExtensions[format]}`, format };
}
