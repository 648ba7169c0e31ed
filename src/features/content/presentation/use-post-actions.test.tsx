// @vitest-environment happy-dom
import { act } from 'react';
import { expect, test, vi } from 'vitest';
import { accountProfileRepositoryProvider } from '#api/endpoints.ts';
import type { PostModel } from '#api/social-content-models.ts';
import { pendingAnswer } from '#runtime/async/testing/pending-answer.ts';
import { routeStackProvider } from '#runtime/navigation/index.ts';
import { press, showPages } from '#runtime/navigation/testing/show-pages.tsx';
import { Container, override } from '#runtime/providers/index.ts';
import { usePostActions } from './use-post-actions.ts';

/**
 * The comment action needs no more than an id on the way tested here, hence the cast.
 */
function Feed() {
  const actions = usePostActions();
  return (
    <button type="button" onClick={() => void actions.comment({ id: 'post' } as PostModel)}>
      评论
    </button>
  );
}

test('a second tap opens no other field once the first comment is written', async () => {
  // Two answers held back separately, so that a second request, if one were made, could be
  // answered after the first comment is over.
  const [first, second] = [pendingAnswer<object>(), pendingAnswer<object>()];
  const getBindings = vi.fn().mockReturnValueOnce(first.promise).mockReturnValueOnce(second.promise);
  const container = new Container([override(accountProfileRepositoryProvider, { getBindings } as never)]);
  const stack = container.notifier(routeStackProvider);
  const root = await showPages(container, <Feed />);
  await press('评论');
  // Comes while the first tap still waits for the phone binding, before any sheet is open to cover
  // the button.
  await press('评论');
  await act(async () => first.resolve({ phone: '13900000001' }));
  expect(stack.top.name).toBe('postComment');
  // Closes the field without text, which ends the first call and sends nothing.
  await act(async () => void stack.back());
  // A second tap that had got through would open its field now.
  await act(async () => second.resolve({ phone: '13900000001' }));
  expect(stack.top).toBe(stack.first);
  await act(async () => root.unmount());
});
