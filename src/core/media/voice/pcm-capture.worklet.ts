/*
 * Hands the microphone's samples to the page in pieces of 20 ms, as 16-bit numbers. The page's message asks for the
 * rest; an empty piece follows when everything has been handed over.
 */

declare class AudioWorkletProcessor {
  readonly port: MessagePort;
}
declare function registerProcessor(name: string, processor: new () => AudioWorkletProcessor): void;

const samplesPerPiece = 960;

class PcmCapture extends AudioWorkletProcessor {
  #piece = new Int16Array(samplesPerPiece);
  #filled = 0;

  constructor() {
    super();
    this.port.onmessage = () => {
      if (this.#filled > 0) this.#send(this.#piece.slice(0, this.#filled));
      this.#send(new Int16Array());
    };
  }

  process(inputs: Float32Array[][]): boolean {
    for (const sample of inputs[0]?.[0] ?? []) {
      this.#piece[this.#filled++] = Math.max(-1, Math.min(1, sample)) * 0x7fff;
      if (this.#filled === samplesPerPiece) {
        this.#send(this.#piece);
        this.#piece = new Int16Array(samplesPerPiece);
        this.#filled = 0;
      }
    }
    return true;
  }

  #send(piece: Int16Array<ArrayBuffer>) {
    this.port.postMessage(piece, [piece.buffer]);
  }
}

registerProcessor('pcm-capture', PcmCapture);
