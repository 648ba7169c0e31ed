// @vitest-environment happy-dom
import { act } from 'react';
import { expect, test } from 'vitest';
import { deviceLocationServiceProvider } from '#core/location/device-location-service.ts';
import { homeInitialLocationPermissionProvider } from '#features/service-location/providers.ts';
import { pendingAnswer } from '#runtime/async/testing/pending-answer.ts';
import { routeStackProvider } from '#runtime/navigation/index.ts';
import { showPages } from '#runtime/navigation/testing/show-pages.tsx';
import { Container, override } from '#runtime/providers/index.ts';
import { useHomeQuestions } from './use-home-questions.ts';

/**
 * The smallest page that runs the hook. Without a city mismatch the question about the city
 * returns early, so only the one about the location is at work.
 */
function Home() {
  useHomeQuestions({ cityMismatch: undefined } as never);
  return null;
}

test('the location isn’t asked for above the offer of a new version, which comes at the same moment', async () => {
  // Holds the first request open until the dialog is up, which fixes the order of two things that
  // would otherwise race.
  const undecided = pendingAnswer<void>();
  const asked: boolean[] = [];
  // Records what canPrompt says after the wait, not at the call. It returns nothing, so the hook
  // doesn't go on to reload the location.
  const requestOnce = async (canPrompt: () => boolean) => {
    await undecided.promise;
    asked.push(canPrompt());
  };
  // Since handled stays false, the hook may ask again when the home comes back into view.
  const container = new Container([
    override(homeInitialLocationPermissionProvider, { handled: false, requestOnce } as never),
    override(deviceLocationServiceProvider, {} as never),
  ]);
  const stack = container.notifier(routeStackProvider);
  const root = await showPages(container, <Home />);
  // The dialog has to come before the answer: the waiting request then finds the home covered and
  // records false.
  await act(async () => void stack.byItself.push('发现新版本', { kind: 'dialog' }));
  await act(async () => undecided.resolve());
  // Closing the dialog brings the home back into view and starts a second request. Its wait is
  // already over, so it records true at once.
  await act(async () => void stack.top.close());
  expect(asked).toEqual([false, true]);
  // Unmounting also ends the hook's lifecycle subscription.
  await act(async () => root.unmount());
});
