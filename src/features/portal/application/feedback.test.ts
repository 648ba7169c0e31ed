/*
 * Runs the feedback command against the demo backend and loses first a request, then an answer, to
 * see what the command takes for its own feedback.
 */
import { expect, test } from 'vitest';
import { backendProvider, customerPortalRepositoryProvider } from '#api/endpoints.ts';
import { AuthorizedAccessToken, type AuthorizedRunner } from '#core/session/authorized-access-token.ts';
import { people } from '#demo/people.ts';
import { openWorld } from '#demo/testing/open-world.ts';
import { Container, override } from '#runtime/providers/index.ts';
import { createFeedback } from './feedback.ts';

test('what somebody adds to a feedback isn’t taken for sent when the first version arrives late', async () => {
  const { demo, endpoint, signIn } = await openWorld();
  const accessToken = await signIn(people[0]);
  // The runner passes itself on to the token; that works because the body runs only after the
  // constant is set.
  const authorized: AuthorizedRunner = (action) => action(new AuthorizedAccessToken(accessToken, authorized));
  const app = new Container([override(backendProvider, { endpoint, authorized })]);
  const first = { category: 'BUG', content: '优惠券不能用', filePaths: [] };
  const second = { ...first, content: '优惠券不能用，每次都提示已过期' };
  // Goes straight to the repository, so the shorter version is stored without the command knowing.
  await app.read(customerPortalRepositoryProvider).createFeedback(first.category, first.content, []);

  demo.control.disturb('POST /customer/feedback', { lose: 'request' });
  await expect(createFeedback(app, second)).rejects.toThrow('暂未确认');
  // Now the longer version is stored but its answer is lost, so the command has to find it.
  demo.control.disturb('POST /customer/feedback', { lose: 'answer' });
  expect((await createFeedback(app, second)).subject).toContain(second.content);
  app.dispose();
  await demo.close();
});
