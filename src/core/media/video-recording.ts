import { type FileWriter, files } from '#platform/files/index.ts';

/** The first one that this browser writes. Every phone plays the upper ones. */
const formats = [
  { type: 'video/mp4;codecs=avc1.42E01F,mp4a.40.2', extension: 'mp4' },
  { type: 'video/mp4;codecs=avc1.42E01F,opus', extension: 'mp4' },
  { type: 'video/webm;codecs=vp8,opus', extension: 'webm' },
  { type: 'video/webm', extension: 'webm' },
];

/**
 * Records what a camera sees into a file. The pieces go there as they come, so that a long video takes no more memory
 * than a short one. Ends by `finish` or `discard`.
 */
export class VideoRecording {
  readonly path: string;
  /** Settles when nothing more comes, also when the camera was taken away. */
  readonly stopped: Promise<void>;
  readonly #writer: FileWriter;
  readonly #recorder: MediaRecorder;
  #writing = Promise.resolve();
  /** The camera has given nothing. */
  isEmpty = true;

  static async start(stream: MediaStream): Promise<VideoRecording> {
    const format = formats.find(({ type }) => MediaRecorder.isTypeSupported(type));
    const extension = format?.extension ?? 'webm';
    const path = files.temporary(extension);
    const writer = await files.writer(path);
    try {
      const recorder = new MediaRecorder(stream, {
        mimeType: format?.type,
        videoBitsPerSecond: 5_000_000,
        audioBitsPerSecond: 128_000,
      });
      return new VideoRecording(path, writer, recorder);
    } catch (error) {
      await remove(path, writer);
      throw error;
    }
  }

  private constructor(path: string, writer: FileWriter, recorder: MediaRecorder) {
    this.path = path;
    this.#writer = writer;
    this.#recorder = recorder;
    this.stopped = new Promise((resolve) => {
      recorder.onstop = () => resolve();
    });
    recorder.ondataavailable = ({ data }) => {
      if (data.size > 0) this.isEmpty = false;
      this.#writing = this.#writing.then(() => writer.write(data));
      // Nothing more can be saved: `finish` throws the reason.
      this.#writing.catch(() => this.#stop());
    };
    recorder.start(1000);
  }

  /** The whole video; undefined if it is empty, or can't be read. */
  async finish(): Promise<File | undefined> {
    try {
      await this.#stop();
      await this.#writing;
      await this.#writer.close();
    } catch (error) {
      await remove(this.path, this.#writer);
      throw error;
    }
    return files.read(this.path).catch(() => undefined);
  }

  async discard(): Promise<void> {
    await this.#stop();
    await this.#writing.catch(() => undefined);
    await remove(this.path, this.#writer);
  }

  #stop() {
    if (this.#recorder.state !== 'inactive') this.#recorder.stop();
    return this.stopped;
  }
}

async function remove(path: string, writer: FileWriter) {
  await writer.abort().catch(() => undefined);
  await files.remove(path);
}
