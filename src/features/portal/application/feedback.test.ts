import { afterEach, expect, test, vi } from 'vitest';
import { ApiConnectionException } from '#api/client/errors.ts';
import type { SignedIn } from '#api/deferred-endpoint.ts';
import { customerPortalRepositoryProvider } from '#api/endpoints.ts';
import type { PortalApi } from '#api/portal-api.ts';
import type { PortalFeedbackModel } from '#api/portal-models.ts';
import { Container, journalStoreProvider, override } from '#runtime/providers/index.ts';
import { unsavedFormsProvider } from '#shared/application/unsaved-forms.ts';
import { createFeedback, feedbackThreadProvider } from './feedback.ts';

afterEach(() => void vi.useRealTimers());

test('a thread is looked at again and again, and a slow network gets the time that it needs', async () => {
  vi.useFakeTimers();
  let looks = 0;
  const feedbackDetail = async () => {
    looks += 1;
    await new Promise((resolve) => setTimeout(resolve, 11_000));
    return { id: 'f1', status: `look ${looks}` } as PortalFeedbackModel;
  };
  const repository = { feedbackDetail } as Partial<SignedIn<PortalApi>> as SignedIn<PortalApi>;
  const app = new Container([override(customerPortalRepositoryProvider, repository)]);
  const thread = feedbackThreadProvider('f1');
  const close = app.listen(thread, () => {});
  await vi.advanceTimersByTimeAsync(12_000);
  expect(app.read(thread).value?.status).toBe('look 1');
  await vi.advanceTimersByTimeAsync(21_000);
  expect(app.read(thread).value?.status).toBe('look 2');
  close();
  await vi.advanceTimersByTimeAsync(60_000);
  expect(looks).toBeLessThanOrEqual(3);
});

test('a feedback that arrived without an answer is there once, and no longer in its form', async () => {
  vi.useFakeTimers({ toFake: ['Date'] });
  const there: PortalFeedbackModel[] = [];
  const draft = { category: 'BUG', content: '地图打开是空白的', filePaths: ['/tmp/a.jpg'] };
  const repository = {
    feedback: vi.fn(async () => ({ items: there, total: there.length })),
    createFeedback: vi.fn(async (category: string, content: string) => {
      there.push({ category, subject: `功能异常：${content}`, createdAt: new Date() } as PortalFeedbackModel);
      throw new ApiConnectionException();
    }),
  };
  repository.feedback.mockRejectedValueOnce(new ApiConnectionException());
  let journal: string | undefined;
  const forms = { read: async () => ({ content: `${draft.content} ` }), forget: vi.fn() };
  const start = () =>
    new Container([
      override(customerPortalRepositoryProvider, repository as never),
      override(unsavedFormsProvider, forms as never),
      override(journalStoreProvider, {
        read: async () => journal,
        write: async (text) => {
          journal = text;
        },
      }),
    ]);
  await expect(createFeedback(start(), draft)).rejects.toThrow('暂未确认');
  expect(forms.forget).not.toHaveBeenCalled();

  vi.advanceTimersByTime(3_600_000);
  const nextStart = start();
  await createFeedback.settle(nextStart);
  expect(there).toHaveLength(1);
  expect(forms.forget).toHaveBeenCalledExactlyOnceWith('feedback');
});
