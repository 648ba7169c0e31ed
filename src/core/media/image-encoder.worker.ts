import { answerRequests } from './answer-requests.ts';
import type { EncodedImage, ImageEncoderRequest } from './image-encoder.ts';

let decoded: Promise<ImageBitmap> | undefined;

answerRequests(async (request: ImageEncoderRequest): Promise<EncodedImage> => {
  const { picture, format, minimumSide, quality } = request;
  // Stands upright: the browser turns it as its metadata says.
  decoded ??= createImageBitmap(picture);
  const source = await decoded;

  const scale = Math.min(1, minimumSide / Math.min(source.width, source.height));
  const canvas = new OffscreenCanvas(Math.round(source.width * scale), Math.round(source.height * scale));
  const context = canvas.getContext('2d');
  if (!context) throw new Error('No canvas');
  if (format === 'jpeg') {
    // JPEG has no transparency: what shows through would turn black.
    context.fillStyle = 'white';
    context.fillRect(0, 0, canvas.width, canvas.height);
  }
  context.imageSmoothingQuality = 'high';
  context.drawImage(source, 0, 0, canvas.width, canvas.height);

  const encoded = await canvas.convertToBlob({ type: `image/${format}`, quality: quality / 100 });
  return { bytes: new Uint8Array(await encoded.arrayBuffer()), type: encoded.type };
});
