import { StateError } from '#core/errors/state-error.ts';
import { readUrl } from '#core/network/read-url.ts';

/** The technician's page for people who may not have the app. It lies on the same host as the backend. */
export function workerShareUrl(apiBaseUrl: string, workerNo: string): string {
  const url = readUrl(apiBaseUrl);
  const isWebAddress = url?.host && (url.protocol === 'https:' || url.protocol === 'http:');
  if (!isWebAddress || !/^[A-Z0-9][A-Z0-9_-]{0,31}$/.test(workerNo)) {
    throw new StateError('技师分享链接暂不可用，请重试');
  }
  return `${url.protocol}//${url.host}/wechat/workers/${workerNo}`;
}
