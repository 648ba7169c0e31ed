import { withTimeLimit } from '#core/errors/time-limit.ts';
import captureCode from './pcm-capture.worklet.ts?worker&url';

interface MicrophoneListener {
  /** A piece of what is heard: one channel, 48 kHz. */
  onSamples(samples: Int16Array<ArrayBuffer>): void;
  /** A call or another app took the microphone, or it was unplugged. */
  onLost(): void;
}

/** An open microphone, unaltered by the browser. It hears until it is closed. */
export interface Microphone {
  /** Closes it when the last sample has been handed over. */
  finish(): Promise<void>;
  close(): void;
}

const longestSilenceMs = 500;

/** Opens it, unless `signal` has asked to give up by then: in that case nothing stays open, and it fails. */
export async function openMicrophone(
  { onSamples, onLost }: MicrophoneListener,
  signal: AbortSignal,
): Promise<Microphone> {
  const context = new AudioContext({ sampleRate: 48_000 });
  let stream: MediaStream | undefined;
  // It may begin silent, though somebody has tapped before.
  void context.resume();
  let isClosed = false;
  const close = () => {
    for (const track of stream?.getTracks() ?? []) track.stop();
    if (!isClosed) void context.close();
    isClosed = true;
  };
  try {
    const codeLoaded = context.audioWorklet.addModule(captureCode);
    codeLoaded.catch(() => undefined);
    stream = await navigator.mediaDevices.getUserMedia({
      audio: { channelCount: 1, autoGainControl: false, echoCancellation: false, noiseSuppression: false },
    });
    signal.throwIfAborted();
    await codeLoaded;
    signal.throwIfAborted();
  } catch (error) {
    close();
    throw error;
  }

  const capture = new AudioWorkletNode(context, 'pcm-capture', {
    numberOfOutputs: 0,
    channelCount: 1,
    channelCountMode: 'explicit',
  });
  let handedOver = () => {};
  const hasHandedOver = new Promise<void>((resolve) => {
    handedOver = resolve;
  });
  capture.port.onmessage = ({ data }: MessageEvent<Int16Array<ArrayBuffer>>) =>
    data.length > 0 ? onSamples(data) : handedOver();
  context.createMediaStreamSource(stream).connect(capture);
  for (const track of stream.getAudioTracks()) {
    track.addEventListener('ended', onLost);
    // A headset that connects is silent for a moment, a call for longer.
    track.addEventListener('mute', () => setTimeout(() => track.muted && onLost(), longestSilenceMs));
  }
  return {
    async finish() {
      capture.port.postMessage('finish');
      try {
        await withTimeLimit(1000, hasHandedOver);
      } finally {
        close();
      }
    },
    close,
  };
}
