import { OggOpusPacketWriter, samplesPerPacket } from './ogg-opus-packet-writer.ts';

const sampleRate = 48_000;

const configuration = {
  codec: 'opus',
  sampleRate,
  numberOfChannels: 1,
  bitrate: 32_768,
  // Newer than the oldest browsers that we support; they leave it out.
  opus: { application: 'audio', complexity: 10, frameDuration: 20_000 },
} as AudioEncoderConfig;

/** Makes an Ogg Opus file of speech while somebody still speaks. Ends by `finish` or `cancel`. */
export class OggOpusStreamEncoder {
  readonly #encoder: AudioEncoder;
  #writer: OggOpusPacketWriter | undefined;
  #samples = 0;
  #failure: unknown;

  /** `onFailed` is called if the rest of the recording would be lost. */
  constructor(onFailed: () => void) {
    this.#encoder = new AudioEncoder({
      output: (chunk, metadata) => {
        this.#writer ??= new OggOpusPacketWriter(preSkipOf(metadata));
        const packet = new Uint8Array(chunk.byteLength);
        chunk.copyTo(packet);
        this.#writer.addPacket(packet);
      },
      error: (error) => {
        this.#failure = error;
        onFailed();
      },
    });
    this.#encoder.configure(configuration);
  }

  /** How much was spoken so far. */
  get seconds(): number {
    return this.#samples / sampleRate;
  }

  /** Takes samples of one channel at 48 kHz. */
  addPcm(samples: Int16Array<ArrayBuffer>): void {
    if (this.#encoder.state === 'closed') return;
    this.#encode(samples);
    this.#samples += samples.length;
  }

  async finish(): Promise<Blob> {
    if (this.#failure) throw this.#failure;
    const rest = this.#samples % samplesPerPacket;
    if (rest > 0) this.#encode(new Int16Array(samplesPerPacket - rest));
    try {
      await this.#encoder.flush();
      if (this.#failure) throw this.#failure;
      return (this.#writer ?? new OggOpusPacketWriter(0)).finish(this.#samples);
    } finally {
      this.cancel();
    }
  }

  cancel(): void {
    if (this.#encoder.state !== 'closed') this.#encoder.close();
  }

  #encode(samples: Int16Array<ArrayBuffer>) {
    const data = new AudioData({
      format: 's16',
      sampleRate,
      numberOfChannels: 1,
      numberOfFrames: samples.length,
      timestamp: Math.round((this.#samples / sampleRate) * 1e6),
      data: samples,
    });
    this.#encoder.encode(data);
    data.close();
  }
}

/** The encoder describes its stream with the first packet, by the head of such a file. */
function preSkipOf(metadata: EncodedAudioChunkMetadata | undefined): number {
  const head = metadata?.decoderConfig?.description;
  if (!head) return 312;
  const bytes = ArrayBuffer.isView(head) ? head : new Uint8Array(head);
  return new DataView(bytes.buffer, bytes.byteOffset).getUint16(10, true);
}
