import { expect, test, vi } from 'vitest';
import type { PortalFeedbackModel } from '#api/portal-models.ts';
import { Container, override } from '#runtime/providers/index.ts';
import { customerPortalRepositoryProvider, type PortalRepository } from '../domain/portal-repository.ts';
import { feedbackThreadProvider } from './feedback.ts';

test('a thread is looked at again and again, and a slow network gets the time that it needs', async () => {
  vi.useFakeTimers();
  let looks = 0;
  const feedbackDetail = async () => {
    looks += 1;
    await new Promise((resolve) => setTimeout(resolve, 11_000));
    return { id: 'f1', status: `look ${looks}` } as PortalFeedbackModel;
  };
  const repository = { feedbackDetail } as Partial<PortalRepository> as PortalRepository;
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
  vi.useRealTimers();
});
