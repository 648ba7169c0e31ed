import { adoptFile, keptFormat, type PickedMedia } from './album.ts';
import { uploadImageExtensions } from './upload-image.ts';

/** In pixels of the picture. */
export interface CropArea {
  readonly x: number;
  readonly y: number;
  readonly width: number;
  readonly height: number;
}

/** Cuts an area out of a picture, as a file of the app's own. */
export async function cropPicture(picture: Blob, { x, y, width, height }: CropArea): Promise<PickedMedia> {
  const cut = await createImageBitmap(picture, x, y, width, height);
  const canvas = new OffscreenCanvas(width, height);
  canvas.getContext('2d')?.drawImage(cut, 0, 0);
  cut.close();
  const format = keptFormat(picture);
  const content = await canvas.convertToBlob({ type: `image/${format}`, quality: 0.95 });
  return adoptFile(content, uploadImageExtensions[format]);
}
