import { ApiConnectionException } from '#api/client/errors.ts';
import { ReadableError } from '#core/errors/readable-error.ts';
import { files } from '#platform/files/index.ts';
import { HostMethodMissing, host } from '#platform/host/index.ts';
import { openImageEncoder } from './image-encoder.ts';
import { ImageUploadCompressionException, uploadImageExtensions } from './upload-image.ts';

/** A picture or video that somebody picked or took: from then on a file of the app's own, until the app ends. */
export interface PickedMedia {
  /** For endpoints and whatever else takes a path. */
  readonly path: string;
  /** To show it. */
  readonly file: File;
  /** The same for the same picture of the album, picked again. */
  readonly origin?: string;
}

/** How much of a picture is kept. */
export interface PictureLimits {
  /** In pixels; a larger picture is scaled down to fit into this square. */
  readonly maximumSide: number;
  /** From 0 to 100. */
  readonly quality: number;
}

interface AlbumChoice {
  /** With one, the person can't mark several; of more marked pictures the first ones count. */
  readonly limit?: number;
  /** Called when more were marked than that. An error from it refuses them all. */
  readonly onOverflow?: (() => void) | undefined;
  readonly videos?: boolean;
  /** The `origin` of those that were picked before: they are left out, and take no other's place. */
  readonly except?: readonly (string | undefined)[];
}

/**
 * Lets a person pick from the phone's album. Empty when they go back. Call it right after a tap: browsers open the
 * album for nothing else.
 */
export async function chooseFromAlbum({
  limit = 1,
  onOverflow,
  videos = false,
  except = [],
}: AlbumChoice = {}) {
  if (!navigator.userActivation.isActive) throw new ReadableError('相册未能打开，请再点一次');
  const input = document.createElement('input');
  input.type = 'file';
  input.accept = videos ? 'image/*,video/*' : 'image/*';
  input.multiple = limit > 1;
  input.hidden = true;
  document.body.append(input);
  try {
    await closingOf(input);
    const marked = [...(input.files ?? [])].filter((file) => !except.includes(originOf(file)));
    if (marked.length > limit) onOverflow?.();
    return marked.slice(0, limit);
  } finally {
    input.remove();
  }
}

/** Several go one after the other: each takes much memory while it is made smaller. */
export async function adoptPicture(picture: Blob, limits: PictureLimits): Promise<PickedMedia> {
  const format = keptFormat(picture);
  const encoder = openImageEncoder(picture);
  const bytes = await encoder
    .encode({ format, ...limits })
    .catch((cause) => {
      if (cause instanceof ApiConnectionException) throw cause;
      if (isHeic(picture)) return encodeByPhone(picture, limits);
      throw new ImageUploadCompressionException('图片无法读取，请重新选择', { cause });
    })
    .finally(encoder.close);
  const adopted = await adoptFile(new Blob([bytes]), uploadImageExtensions[format]);
  return picture instanceof File ? { ...adopted, origin: originOf(picture) } : adopted;
}

const isHeic = (picture: Blob) =>
  /hei[cf]$/i.test(picture.type) || (picture instanceof File && /\.hei[cf]$/i.test(picture.name));

/** Browsers can't read the photos that many phones take. The phone itself can. */
async function encodeByPhone(picture: Blob, { maximumSide, quality }: PictureLimits) {
  const request = {
    bytes: new Uint8Array(await picture.arrayBuffer()),
    maximumDimension: maximumSide,
    quality,
    purpose: 'general',
  } as const;
  const encoded = await host
    .invoke('cn.kestrafe.customer/image_encoder', 'encodeJpeg', request)
    .catch((cause) => {
      const isUnknown = cause instanceof HostMethodMissing;
      const text = isUnknown ? '这里打不开 HEIC 照片，请换成 JPG 或 PNG 图片' : '图片无法读取，请重新选择';
      throw new ImageUploadCompressionException(text, { cause });
    });
  if (!encoded?.length) throw new ImageUploadCompressionException('图片无法读取，请重新选择');
  return new Uint8Array(encoded);
}

/** A PNG may be see-through. */
export const keptFormat = ({ type }: Blob) => (type === 'image/png' ? 'png' : 'jpeg');

const originOf = ({ name, size, lastModified }: File) => [name, size, lastModified].join('/');

/** Copies from disk to disk: what was picked may change or go before it is sent. */
export async function adoptFile(content: Blob, extension: string): Promise<PickedMedia> {
  const path = files.temporary(extension);
  await files.write(path, content);
  const file = await files.read(path);
  if (!file) throw new ReadableError('文件内容为空，请重新选择');
  return { path, file };
}

function closingOf(input: HTMLInputElement) {
  return new Promise<void>((resolve) => {
    input.onchange = () => resolve();
    input.oncancel = () => resolve();
    // Older WebViews send no `cancel`. The app regains the focus first, and a choice arrives a moment later.
    const [, version] = /Chrome\/(\d+)/.exec(navigator.userAgent) ?? [];
    if (Number(version) < 113) {
      window.addEventListener('focus', () => setTimeout(resolve, 1000), { once: true });
    }
    input.click();
  });
}
