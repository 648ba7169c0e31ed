/*
 * Draws a QR code and writes the PNG around it byte by byte: modules grow into rows of pixels,
 * which are packed into bits, compressed and framed as chunks.
 */
import { deflateSync } from 'node:zlib';
import { encode } from 'uqr';

const modulePixels = 8;
const quietModules = 2;

/** A code to scan, as a PNG in black and white. */
export function qrPicture(text: string): Buffer {
  const { data, size } = encode(text, { border: quietModules });
  // A `size` of 25 gives 200 pixels a side, and so 25 bytes a row after the filter byte.
  const side = size * modulePixels;
  const rows = data.flatMap((modules) => {
    const pixels = modules.flatMap((isDark) => Array<boolean>(modulePixels).fill(isDark));
    // Each row begins with the kind of its filter: none.
    return Array<Buffer>(modulePixels).fill(Buffer.from([0, ...bytesOf(pixels)]));
  });
  const header = Buffer.alloc(13);
  header.writeUInt32BE(side, 0);
  header.writeUInt32BE(side, 4);
  // One bit a pixel. The four bytes left at zero mean greyscale, deflate, the standard filters and
  // no interlacing.
  header[8] = 1;
  return Buffer.concat([
    Buffer.from([0x89, 0x50, 0x4e, 0x47, 0x0d, 0x0a, 0x1a, 0x0a]),
    chunk('IHDR', header),
    chunk('IDAT', deflateSync(Buffer.concat(rows))),
    chunk('IEND', Buffer.alloc(0)),
  ]);
}

/** Eight pixels a byte, white ones set. */
const bytesOf = (pixels: readonly boolean[]) =>
  Array.from({ length: Math.ceil(pixels.length / 8) }, (_, index) =>
    pixels
      .slice(index * 8, index * 8 + 8)
      .reduce((byte, isDark, bit) => byte | (isDark ? 0 : 0x80 >> bit), 0),
  );

/**
 * The length counts the data alone, whereas the checksum covers the type as well.
 */
function chunk(type: string, data: Buffer) {
  const content = Buffer.concat([Buffer.from(type, 'latin1'), data]);
  const frame = Buffer.alloc(8);
  frame.writeUInt32BE(data.length, 0);
  frame.writeUInt32BE(crc32(content), 4);
  return Buffer.concat([frame.subarray(0, 4), content, frame.subarray(4)]);
}

function crc32(bytes: Buffer) {
  let crc = 0xffffffff;
  for (const byte of bytes) {
    crc ^= byte;
    for (let bit = 0; bit < 8; bit += 1) crc = (crc >>> 1) ^ (crc & 1 ? 0xedb88320 : 0);
  }
  // XOR yields a signed number; `>>> 0` makes it unsigned, as `writeUInt32BE` throws on a negative
  // one.
  return (crc ^ 0xffffffff) >>> 0;
}
