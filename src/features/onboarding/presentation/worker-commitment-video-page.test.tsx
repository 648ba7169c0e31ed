// @vitest-environment happy-dom
import { act } from 'react';
import { beforeEach, expect, test, vi } from 'vitest';
import { ApiConnectionException } from '#api/client/errors.ts';
import { workerProfileRepositoryProvider } from '#api/endpoints.ts';
import { WorkerOnboardingModel } from '#api/worker-onboarding-models.ts';
import { WorkerProfileModel } from '#api/worker-profile-models.ts';
import { pendingAnswer } from '#runtime/async/testing/pending-answer.ts';
import { type RouteStack, routeStackProvider } from '#runtime/navigation/index.ts';
import { press, showPages } from '#runtime/navigation/testing/show-pages.tsx';
import { Container, override } from '#runtime/providers/index.ts';
import { CorvaneToast, shownToast } from '#shared/ui/toast/corvane-toast.ts';
import { commitmentVideoDraftStoreProvider } from '../data/commitment-video-draft-store.ts';
import { WorkerCommitmentVideoPage } from './worker-commitment-video-page.tsx';

/**
 * Every row sets its answer anew, so an upload can be left hanging and then made to fail at a
 * chosen moment.
 */
const upload = vi.fn();
const repository = {
  getProfile: async () => WorkerProfileModel.fromJson({ applicationStatus: 'APPROVED' }),
  getOnboarding: async () => WorkerOnboardingModel.fromJson({}),
  getCommitmentVideo: async () => ({ status: 'NOT_SUBMITTED', statement: '我承诺' }),
  uploadCommitmentVideo: upload,
};
const recording = { path: 'promise.mp4', durationSeconds: 20, attemptId: 'a1', fileSizeBytes: 1 };
/**
 * A current recording is waiting already, so the page offers to upload it again and the test needs
 * no camera.
 */
const drafts = { read: async () => ({ recording, isCurrent: true }) };

// The toast is shared between rows, and one left over would fail the row that expects none.
beforeEach(() => CorvaneToast.dismiss());

// A row says where the person is when the upload fails, how they got there and which toast is due.
// On the page itself none is due, because the page shows the message.
test.each<[where: string, go: (stack: RouteStack) => unknown, told: string | undefined]>([
  ['on its page', () => {}, undefined],
  ['on another one', (stack) => void stack.push('a chat'), '承诺视频可能未提交，请返回查看'],
  ['that has been left', (stack) => stack.top.close(), '承诺视频可能未提交，请返回查看'],
])('a promise that doesn’t arrive is told once to whoever is %s', async (_, go, told) => {
  const container = new Container([
    override(workerProfileRepositoryProvider, repository as never),
    override(commitmentVideoDraftStoreProvider, drafts as never),
  ]);
  const stack = container.notifier(routeStackProvider);
  const root = await showPages(container);
  await act(async () => void stack.push(<WorkerCommitmentVideoPage />));
  // Rejected only after `go` has run, so the failure arrives when the person is already where the
  // row wants them.
  const answer = pendingAnswer<never>();
  upload.mockReturnValueOnce(answer.promise);
  // Without this consent the page would answer the press with a toast and never upload.
  await act(async () => document.querySelector<HTMLInputElement>('input[type=checkbox]')?.click());
  await press('重新上传');
  expect(upload).toHaveBeenCalled();
  await act(async () => go(stack));
  await act(async () => answer.reject(new ApiConnectionException()));
  expect(shownToast.get()?.message).toBe(told);
  if (!told) expect(document.body.textContent).toContain('视频还没有传完，请检查网络后重新上传');
  // The queries search the whole document, so a page left mounted would be found by the next row.
  await act(async () => root.unmount());
});
