/** One packet holds 20 ms. */
export const samplesPerPacket = 960;
/**
 * One second of sound.
 */
const packetsPerPage = 50;
/**
 * A page counts its lacing values in a single byte.
 */
const lacingValuesPerPage = 255;

const startsStream = 0x02;
const endsStream = 0x04;

type Bytes = Uint8Array<ArrayBuffer>;

/**
 * Lays out packets of Opus as the pages of an Ogg file (RFC 3533 and 7845). They stay in memory: a minute of speech
 * takes a quarter of a megabyte.
 */
export class OggOpusPacketWriter {
  readonly #preSkip: number;
  readonly #serial = randomSerial();
  readonly #pages: Bytes[] = [];
  #waiting: Bytes[] = [];
  #lacingValues = 0;
  #writtenPackets = 0;

  /** `preSkip`: how many samples the encoder puts before the first one. */
  constructor(preSkip: number) {
    this.#preSkip = preSkip;
    // RFC 7845 wants each head on a page of its own, ahead of all sound.
    this.#write([buildOpusHead(preSkip)], 0, startsStream);
    this.#write([buildOpusTags()], 0);
  }

  /**
   * A full page is written only when the next packet comes. So the last page is still waiting when
   * `finish` marks it as the end.
   */
  addPacket(packet: Bytes): void {
    const lacingValues = oggSegmentCount(packet.length);
    const isFull =
      this.#waiting.length === packetsPerPage || this.#lacingValues + lacingValues > lacingValuesPerPage;
    if (isFull) {
      this.#writtenPackets += this.#waiting.length;
      // Counts the samples of all packets so far, the pre-skip among them, as a decoder does.
      this.#write(this.#waiting, this.#writtenPackets * samplesPerPacket);
      this.#waiting = [];
      this.#lacingValues = 0;
    }
    this.#waiting.push(packet);
    this.#lacingValues += lacingValues;
  }

  /** The whole file. The last page says how much of its last packet was spoken. */
  finish(totalSamples: number): Blob {
    // Call it once: the waiting packets stay, and would be written again.
    if (this.#waiting.length > 0) this.#write(this.#waiting, totalSamples + this.#preSkip, endsStream);
    return new Blob(this.#pages, { type: 'audio/ogg' });
  }

  #write(packets: readonly Bytes[], granulePosition: number, headerType = 0) {
    const sequence = this.#pages.length;
    this.#pages.push(buildOggPageFromPackets(packets, granulePosition, headerType, sequence, this.#serial));
  }
}

function randomSerial(): number {
  const [random = 0] = crypto.getRandomValues(new Uint32Array(1));
  return random % 0x7fffffff;
}

export function buildOggPageFromPackets(
  packets: readonly Bytes[],
  granulePosition: number,
  headerType: number,
  sequence: number,
  serial: number,
): Bytes {
  // A value below 255 ends a packet: 80 bytes give 80, 255 give 255 and 0, 1275 give five times
  // 255 and 0.
  const lacing = packets.flatMap(({ length }) => [
    ...new Array<number>(oggSegmentCount(length) - 1).fill(255),
    length % 255,
  ]);
  if (lacing.length === 0 || lacing.length > lacingValuesPerPage) {
    throw new RangeError('An Ogg page holds 1 to 255 segments');
  }
  const headerLength = 27 + lacing.length;
  const page = new Uint8Array(packets.reduce((length, packet) => length + packet.length, headerLength));
  const header = new DataView(page.buffer);
  // Byte 4, the version, stays 0.
  page.set(ascii('OggS'));
  header.setUint8(5, headerType);
  header.setBigInt64(6, BigInt(granulePosition), true);
  header.setUint32(14, serial, true);
  header.setUint32(18, sequence, true);
  header.setUint8(26, lacing.length);
  page.set(lacing, 27);
  let offset = headerLength;
  for (const packet of packets) {
    page.set(packet, offset);
    offset += packet.length;
  }
  // Reckoned over the page with an empty checksum.
  header.setUint32(22, oggCrc32(page), true);
  return page;
}

/** How many lacing values name a packet's length: 255 bytes take two, 255 and 0. */
export function oggSegmentCount(packetLength: number): number {
  if (packetLength <= 0) throw new RangeError('An Ogg packet has at least one byte');
  return Math.floor(packetLength / 255) + 1;
}

/**
 * What a byte does to the checksum after its eight shifts. `value < 0` asks whether the top bit,
 * about to be shifted out, is set.
 */
const crcLookup = Uint32Array.from({ length: 256 }, (_, index) => {
  let value = index << 24;
  for (let bit = 0; bit < 8; bit++) value = (value << 1) ^ (value < 0 ? 0x04c11db7 : 0);
  return value;
});

/**
 * Takes the highest bit first, starts at 0 and inverts nothing at the end, so the CRC-32 of zlib
 * gives other results.
 */
export function oggCrc32(bytes: Uint8Array): number {
  let crc = 0;
  for (const byte of bytes) crc = (crc << 8) ^ (crcLookup[(crc >>> 24) ^ byte] as number);
  // Shifts give signed numbers; this makes it unsigned, as `getUint32` reads it back.
  return crc >>> 0;
}

/**
 * Version 1, one channel, 48 kHz. The gain and the channel mapping keep their zeros: no change in
 * loudness, and plain mono or stereo.
 */
export function buildOpusHead(preSkip: number): Bytes {
  const head = new Uint8Array(19);
  const fields = new DataView(head.buffer);
  head.set(ascii('OpusHead'));
  fields.setUint8(8, 1);
  fields.setUint8(9, 1);
  fields.setUint16(10, preSkip, true);
  fields.setUint32(12, 48_000, true);
  return head;
}

/**
 * The 16 are 8 letters, 4 bytes for the vendor's length and 4 for the number of comments, which
 * stays 0.
 */
export function buildOpusTags(): Bytes {
  const vendor = ascii('Corvane');
  const tags = new Uint8Array(16 + vendor.length);
  tags.set(ascii('OpusTags'));
  new DataView(tags.buffer).setUint32(8, vendor.length, true);
  tags.set(vendor, 12);
  return tags;
}

const ascii = (text: string) => Uint8Array.from(text, (letter) => letter.charCodeAt(0));
