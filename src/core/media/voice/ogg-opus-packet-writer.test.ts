/*
 * Reads finished Ogg files back page by page, to check how the writer splits packets, counts
 * samples and seals each page with a checksum.
 */
import { expect, test } from 'vitest';
import { OggOpusPacketWriter, oggCrc32 } from './ogg-opus-packet-writer.ts';

async function pagesOf(file: Blob) {
  const bytes = new Uint8Array(await file.arrayBuffer());
  const pages = [];
  for (let start = 0; start < bytes.length; ) {
    const header = new DataView(bytes.buffer, start);
    const lacing = [...bytes.subarray(start + 27, start + 27 + header.getUint8(26))];
    // The lacing values add up to the length of the page's body, so the next page starts here.
    const end = start + 27 + lacing.length + lacing.reduce((sum, length) => sum + length, 0);
    const blank = bytes.slice(start, end);
    // The writer reckons the checksum while its own four bytes are zero.
    blank.fill(0, 22, 26);
    pages.push({
      type: header.getUint8(5),
      granule: Number(header.getBigInt64(6, true)),
      serial: header.getUint32(14, true),
      sequence: header.getUint32(18, true),
      isSound: header.getUint32(22, true) === oggCrc32(blank),
      packets: lacing.filter((length) => length < 255).length,
    });
    start = end;
  }
  return pages;
}

const write = (lengths: readonly number[], samples: number) => {
  const writer = new OggOpusPacketWriter(312);
  for (const length of lengths) writer.addPacket(new Uint8Array(length).fill(7));
  return pagesOf(writer.finish(samples));
};

test('the checksum is the one of the Ogg format', () => {
  expect(oggCrc32(new TextEncoder().encode('123456789'))).toBe(0x89a1897f);
});

test('a recording becomes one stream whose last page says where it ends', async () => {
  // Fifty packets fill a page at 48,000 samples. One sample of the 51st was spoken, so the last
  // page ends at 48,001 plus the 312 that come before the sound.
  const pages = await write(new Array(51).fill(80), 50 * 960 + 1);
  expect(pages).toMatchObject([
    { type: 2, granule: 0, packets: 1 },
    { type: 0, granule: 0, packets: 1 },
    { type: 0, granule: 48_000, packets: 50 },
    { type: 4, granule: 48_001 + 312, packets: 1 },
  ]);
  expect(pages.map(({ sequence }) => sequence)).toEqual([0, 1, 2, 3]);
  expect(new Set(pages.map(({ serial }) => serial)).size).toBe(1);
  expect(pages.every(({ isSound }) => isSound)).toBe(true);
});

test('a page ends early when its long packets need all segments', async () => {
  // Each takes six of the 255.
  const pages = await write(new Array(43).fill(1275), 43 * 960);
  // 42 packets take 252 lacing values; a 43rd would make it 258. The two pages of heads are
  // skipped.
  expect(pages.slice(2).map(({ packets }) => packets)).toEqual([42, 1]);
});

test('without a word there are only the heads', async () => {
  expect(await write([], 0)).toHaveLength(2);
});
