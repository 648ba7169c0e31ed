import { StateError } from '#core/errors/state-error.ts';
import { readUrl } from '#core/network/read-url.ts';
import { port } from '#runtime/providers/index.ts';

/** Any address of the backend: the pages that can be shared lie on the same host. */
export const workerShareOriginProvider = port<string>('WorkerShareOrigin');

/** The technician's page for people who may not have the app. */
export function workerShareUrl(origin: string, workerNo: string): string {
  const url = readUrl(origin);
  const isWebAddress = url?.host && (url.protocol === 'https:' || url.protocol === 'http:');
  if (!isWebAddress || !/^[A-Z0-9][A-Z0-9_-]{0,31}$/.test(workerNo)) {
    throw new StateError('技师分享链接暂不可用，请重试');
  }
  return `${url.protocol}//${url.host}/wechat/workers/${workerNo}`;
}
