import type { WorkerAnswer } from './background-worker.ts';

/** Bytes move to the page without being copied, so the worker can't use them any more. */
type Answerable = string | { readonly bytes?: Uint8Array<ArrayBuffer> } | undefined;

/** The worker's end of a `BackgroundWorker`. */
export function answerRequests<Request, Result extends Answerable>(
  answer: (request: Request) => Promise<Result>,
) {
  const post = (message: WorkerAnswer<Result>, transfer: Transferable[] = []) =>
    self.postMessage(message, { transfer });

  self.onmessage = async ({ data }: MessageEvent<Request>) => {
    try {
      const result = await answer(data);
      const bytes = typeof result === 'object' ? result.bytes : undefined;
      post({ result }, bytes ? [bytes.buffer] : []);
    } catch (error) {
      post({ failure: String(error) });
    }
  };
}
