import { type UploadFilePart, uploadFileFromBytes } from '#api/client/multipart-form.ts';
import { ReadableError } from '#core/errors/readable-error.ts';

/** The formats that images are sent in, each with its file extension. */
export const uploadImageExtensions = { jpeg: 'jpg', png: 'png', webp: 'webp' } as const;
export type UploadImageFormat = keyof typeof uploadImageExtensions;

/** An image as it goes to the backend. */
export interface PreparedUploadImage {
  readonly bytes: Uint8Array<ArrayBuffer>;
  readonly fileName: string;
  readonly format: UploadImageFormat;
}

/** An image can't be prepared; the message asks for another one. */
export class ImageUploadCompressionException extends ReadableError {
  override readonly name = 'ImageUploadCompressionException';
}

export function preparedUploadImageMultipartFile(field: string, image: PreparedUploadImage): UploadFilePart {
  return uploadFileFromBytes(field, image.bytes, image.fileName, `image/${image.format}`);
}

export async function uploadImageDimensions(bytes: Uint8Array<ArrayBuffer>) {
  try {
    const picture = await createImageBitmap(new Blob([bytes]));
    const { height, width } = picture;
    picture.close();
    return { height, width };
  } catch (cause) {
    throw new ImageUploadCompressionException('图片尺寸读取失败，请重新选择', { cause });
  }
}
