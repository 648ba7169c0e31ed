import { afterEach, expect, test, vi } from 'vitest';
import type { SignedIn } from '#api/deferred-endpoint.ts';
import { backendProvider, customerPortalRepositoryProvider } from '#api/endpoints.ts';
import type { PortalApi } from '#api/portal-api.ts';
import type { PortalFeedbackModel } from '#api/portal-models.ts';
import { AuthorizedAccessToken, type AuthorizedRunner } from '#core/session/authorized-access-token.ts';
import { people } from '#demo/people.ts';
import { openWorld } from '#demo/testing/open-world.ts';
import { Container, override } from '#runtime/providers/index.ts';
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

test('what somebody adds to a feedback isn’t taken for sent when the first version arrives late', async () => {
  const { demo, endpoint, signIn } = await openWorld();
  const accessToken = await signIn(people[0]);
  const authorized: AuthorizedRunner = (action) => action(new AuthorizedAccessToken(accessToken, authorized));
  const app = new Container([override(backendProvider, { endpoint, authorized })]);
  const first = { category: 'BUG', content: '优惠券不能用', filePaths: [] };
  const second = { ...first, content: '优惠券不能用，每次都提示已过期' };
  await app.read(customerPortalRepositoryProvider).createFeedback(first.category, first.content, []);

  demo.control.disturb('POST /customer/feedback', { lose: 'request' });
  await expect(createFeedback(app, second)).rejects.toThrow('暂未确认');
  demo.control.disturb('POST /customer/feedback', { lose: 'answer' });
  expect((await createFeedback(app, second)).subject).toContain(second.content);
  app.dispose();
  await demo.close();
});
