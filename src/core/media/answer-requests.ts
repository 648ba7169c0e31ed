import type { WorkerAnswer } from './background-worker.ts';

/** The worker's end of a `BackgroundWorker`. Bytes of a result called `bytes` move over without being copied. */
export function answerRequests<Request, Result>(answer: (request: Request) => Promise<Result>) {
  const post = (message: WorkerAnswer<Result>, transfer: Transferable[] = []) =>
    self.postMessage(message, { transfer });

  self.onmessage = async ({ data }: MessageEvent<Request>) => {
    try {
      const result = await answer(data);
      const { bytes } = Object(result) as { bytes?: Uint8Array<ArrayBuffer> };
      post({ result }, bytes ? [bytes.buffer] : []);
    } catch (error) {
      post({ failure: String(error) });
    }
  };
}
