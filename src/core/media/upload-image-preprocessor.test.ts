/*
 * Checks how pictures are prepared for upload, with a file source and an encoder that are both
 * made up. Since the encoder returns arrays of a told length, a test decides by numbers alone
 * whether a try fits its budget. It then looks at the order of requests, the chosen result, the
 * file name or the error text.
 */
import { expect, test, vi } from 'vitest';
import { ApiConnectionException } from '#api/client/errors.ts';
import { type ImageEncoding, UnsupportedImageFormat } from './image-encoder.ts';
import { UploadImagePreprocessor } from './upload-image-preprocessor.ts';

const png = new Uint8Array([137, 80, 78, 71, 13, 10, 26, 10]);
const kib = 1024;

/** Prepares a source of this size, with an encoder that makes pictures of the sizes told. */
function imagesOf(source: BlobPart, encode: (encoding: ImageEncoding) => number) {
  // Keeps the requests in order, so that a test sees how far the tries went.
  const encodings: ImageEncoding[] = [];
  const close = vi.fn();
  const images = new UploadImagePreprocessor({
    read: async (path) => (path === 'gone.jpg' ? undefined : new File([source], path)),
    openEncoder: () => ({
      encode: async (encoding) => {
        encodings.push(encoding);
        return new Uint8Array(encode(encoding));
      },
      close,
    }),
  });
  return { images, encodings, close };
}

test('a photo is encoded until it fits its budget', async () => {
  // The third size meets the budget and ends the tries; the 1 is there to show that no fourth is
  // asked for.
  const sizes = [1100 * kib, 1050 * kib, 1024 * kib, 1];
  const { images, encodings, close } = imagesOf(new Uint8Array(3072 * kib), () => sizes.shift() ?? 0);
  const image = await images.prepare('album/a.b.JPG');
  expect(image).toMatchObject({ fileName: 'a.b.jpg', format: 'jpeg' });
  expect(image.bytes).toHaveLength(1024 * kib);
  expect(encodings).toEqual([88, 82, 76].map((quality) => ({ format: 'jpeg', minimumSide: 2048, quality })));
  expect(close).toHaveBeenCalledOnce();
});

test('where no try fits, the smallest one is taken', async () => {
  // The fourth is the smallest; the larger fifth must not replace it.
  const sizes = [1900, 1800, 1500, 1400, 1600].map((size) => size * kib);
  const { images, encodings } = imagesOf(new Uint8Array(3072 * kib), () => sizes.shift() ?? 0);
  expect((await images.prepare('photo')).bytes).toHaveLength(1400 * kib);
  expect(encodings.map(({ minimumSide }) => minimumSide)).toEqual([2048, 2048, 2048, 1679, 1393]);
});

test.each([
  [10, 32],
  [100, 85],
  [900, 640],
  [5000, 1280],
])('%i KiB may become %i KiB', async (sourceKib, targetKib) => {
  // A result of exactly the target ends after one try, one byte more uses up all five: for 10 KiB
  // that is 32,768 against 32,769 bytes.
  for (const { surplus, tries } of [
    { surplus: 0, tries: 1 },
    { surplus: 1, tries: 5 },
  ]) {
    const { images, encodings } = imagesOf(new Uint8Array(sourceKib * kib), () => targetKib * kib + surplus);
    await images.prepare('photo.jpg');
    expect(encodings).toHaveLength(tries);
  }
});

test('a PNG becomes a WebP, whatever its name, or stays one where there is no WebP', async () => {
  // The first is a PNG by its bytes, the second only by its name; the dot in `.x` must not be
  // taken for that of the extension.
  for (const [source, path] of [
    [png, 'drawing.jpg'],
    ['jpeg', '.x/drawing.PNG'],
  ] as const) {
    expect(await imagesOf(source, () => 1).images.prepare(path)).toMatchObject({ fileName: 'drawing.webp' });
  }
  const { images, encodings } = imagesOf(png, ({ format }) => {
    if (format === 'webp') throw new UnsupportedImageFormat(format);
    return 1;
  });
  expect(await images.prepare('drawing.png')).toMatchObject({ fileName: 'drawing.png', format: 'png' });
  // The last request, after the refused WebP.
  expect(encodings.at(-1)).toEqual({ format: 'png', minimumSide: 1741, quality: 100 });
});

test('what goes wrong asks for another image, unless the network is to blame', async () => {
  const fails = () => {
    throw new Error('Out of memory');
  };
  await expect(imagesOf('', () => 1).images.prepare('a.jpg')).rejects.toThrow('图片内容为空，请重新选择');
  await expect(imagesOf('a', fails).images.prepare('a.jpg')).rejects.toThrow('图片压缩失败，请重新选择');
  await expect(imagesOf('a', () => 1).images.prepareChatThumbnail('gone.jpg')).rejects.toThrow(
    '图片缩略图生成失败，请重新选择',
  );
  // This one passes through with its own text, where a plain error is replaced by the text of the
  // method.
  const isCutOff = () => {
    throw new ApiConnectionException();
  };
  await expect(imagesOf('a', isCutOff).images.prepare('a.jpg')).rejects.toThrow('网络连接失败');
});

test('an immediate thumbnail has at most 24 KiB', async () => {
  const fitting = await imagesOf('a', () => 24 * kib).images.prepareImmediateThumbnail('a.jpg');
  expect(fitting.fileName).toBe('a-immediate.webp');
  await expect(imagesOf('a', () => 24 * kib + 1).images.prepareImmediateThumbnail('a.jpg')).rejects.toThrow(
    '图片预览大小超过限制，请重新选择',
  );
});
