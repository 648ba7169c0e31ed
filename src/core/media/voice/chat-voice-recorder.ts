import { Broadcast } from '#runtime/broadcast.ts';
import { type Microphone, openMicrophone } from './microphone.ts';
import { OggOpusStreamEncoder } from './ogg-opus-stream-encoder.ts';

interface RecordedVoice {
  /** An Ogg Opus file. */
  readonly file: Blob;
  /** How long it plays. */
  readonly seconds: number;
}

interface ChatVoiceRecorderEvents {
  /** A minute is full. */
  readonly onLimit: () => void;
  /** The microphone was taken away. */
  readonly onLost: () => void;
  /** What is spoken can't be kept any more. */
  readonly onFailed: () => void;
}

const limitSeconds = 60;

/** One recording. It begins by `start` and ends by `stop` or `cancel`, also while it is still starting. */
export class ChatVoiceRecorder {
  readonly #events: ChatVoiceRecorderEvents;
  readonly #cancelled = new AbortController();
  readonly #amplitudes = new Broadcast<number>();
  #encoder: OggOpusStreamEncoder | undefined;
  #microphone: Microphone | undefined;

  /** Tells how loud it is, from 0 to 1, some 50 times a second. */
  readonly listenToAmplitudes = this.#amplitudes.listen;

  constructor(events: ChatVoiceRecorderEvents) {
    this.#events = events;
  }

  async start(): Promise<void> {
    const { signal } = this.#cancelled;
    signal.throwIfAborted();
    const encoder = new OggOpusStreamEncoder(this.#events.onFailed);
    this.#encoder = encoder;
    const onSamples = (samples: Int16Array<ArrayBuffer>) => {
      if (encoder.seconds >= limitSeconds) return;
      encoder.addPcm(samples);
      this.#amplitudes.emit(normalizedPcm16Amplitude(samples));
      if (encoder.seconds >= limitSeconds) this.#events.onLimit();
    };
    try {
      this.#microphone = await openMicrophone({ onSamples, onLost: this.#events.onLost }, signal);
    } catch (error) {
      encoder.cancel();
      throw error;
    }
  }

  /** Call it when `start` has resolved. */
  async stop(): Promise<RecordedVoice> {
    if (!this.#encoder || !this.#microphone) throw new TypeError('Nothing was recorded');
    try {
      await this.#microphone.finish();
      return { file: await this.#encoder.finish(), seconds: this.#encoder.seconds };
    } finally {
      this.cancel();
    }
  }

  cancel(): void {
    this.#cancelled.abort();
    this.#microphone?.close();
    this.#encoder?.cancel();
  }
}

/** How loud a piece sounds, from 0 to 1: quiet speech already moves it clearly. */
export function normalizedPcm16Amplitude(samples: Int16Array): number {
  if (samples.length === 0) return 0;
  let peak = 0;
  let squares = 0;
  for (const sample of samples) {
    const magnitude = Math.abs(sample) / 0x8000;
    peak = Math.max(peak, magnitude);
    squares += magnitude ** 2;
  }
  const rms = Math.sqrt(squares / samples.length);
  const raw = (Math.max(rms * 2.8, peak * 0.72) - 0.004) / 0.196;
  return Math.max(0, Math.min(1, raw)) ** 0.55;
}
