import { answerRequests } from './answer-requests.ts';
import { encodedSize } from './encoded-size.ts';
import type { EncodedImage, ImageEncoderRequest } from './image-encoder.ts';

let decoded: Promise<ImageBitmap> | undefined;

answerRequests(async (request: ImageEncoderRequest): Promise<EncodedImage> => {
  const { picture, format, quality } = request;
  // Already upright: the browser rotates it according to its metadata.
  decoded ??= createImageBitmap(picture);
  const source = await decoded;

  const { width, height } = encodedSize(source, request);
  const canvas = new OffscreenCanvas(width, height);
  const context = canvas.getContext('2d');
  if (!context) throw new Error('No canvas');
  if (format === 'jpeg') {
    // JPEG has no transparency: what shows through would turn black.
    context.fillStyle = 'white';
    context.fillRect(0, 0, width, height);
  }
  context.imageSmoothingQuality = 'high';
  context.drawImage(source, 0, 0, width, height);

  const encoded = await canvas.convertToBlob({ type: `image/${format}`, quality: quality / 100 });
  return { bytes: new Uint8Array(await encoded.arrayBuffer()), type: encoded.type };
});
