// @vitest-environment happy-dom
import { act } from 'react';
import { expect, test } from 'vitest';
import { pendingAnswer } from '#runtime/async/testing/pending-answer.ts';
import { routeStackProvider } from '#runtime/navigation/index.ts';
import { showPages } from '#runtime/navigation/testing/show-pages.tsx';
import { Container, overrideWith } from '#runtime/providers/index.ts';
import { AppModeController, appModeProvider } from '../application/app-mode-controller.ts';
import { useModeSwitch } from './use-mode-switch.ts';

let answer: ReturnType<typeof pendingAnswer<boolean>>;
class SlowModes extends AppModeController {
  override build = async () => 'customer' as const;
  override select = () => answer.promise;
}

let enterWorkerMode: ReturnType<typeof useModeSwitch>['enterWorkerMode'];
function Application() {
  ({ enterWorkerMode } = useModeSwitch());
  return null;
}

test('a slow switch closes the page that asked for it, but none that was opened since', async () => {
  const container = new Container([overrideWith(appModeProvider, () => new SlowModes())]);
  const navigator = container.notifier(routeStackProvider);
  const root = await showPages(container);
  await act(async () => void navigator.push(<Application />));
  const switchWhile = async (during: () => void) => {
    answer = pendingAnswer();
    await act(async () => void enterWorkerMode());
    await act(async () => during());
    await act(async () => answer.resolve(true));
  };

  await switchWhile(() => void navigator.push('a form'));
  expect(navigator.routes).toHaveLength(3);
  await act(async () => navigator.top.close());
  await switchWhile(() => {});
  expect(navigator.routes).toHaveLength(1);
  await act(async () => root.unmount());
});
