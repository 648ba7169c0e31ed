import { afterEach, expect, test, vi } from 'vitest';
import type { SignedIn } from '#api/deferred-endpoint.ts';
import { customerPortalRepositoryProvider } from '#api/endpoints.ts';
import type { PortalApi } from '#api/portal-api.ts';
import type { PortalFeedbackModel } from '#api/portal-models.ts';
import { Container, override } from '#runtime/providers/index.ts';
import { feedbackThreadProvider } from './feedback.ts';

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
