// @vitest-environment happy-dom
import { act } from 'react';
import { expect, test, vi } from 'vitest';
import { photoLibraryServiceProvider } from '#core/media/photo-library-service.ts';
import { routeStackProvider } from '#runtime/navigation/index.ts';
import { press, showPages } from '#runtime/navigation/testing/show-pages.tsx';
import { Container, Notifier, notifier, override, useValue } from '#runtime/providers/index.ts';
import { ConfirmationCode } from './confirmation-code.tsx';

/**
 * Both pictures are one byte long, so a comparison of lengths alone would miss the change.
 */
class Code extends Notifier<Uint8Array> {
  build() {
    return new Uint8Array([1]);
  }
  renew() {
    this.state = new Uint8Array([2]);
  }
}
const code = notifier('code', () => new Code());
const Page = () => <ConfirmationCode picture={useValue(code)} wallet="支付宝" testId="code" />;

test('a code that came while its menu was open is saved, and not the one before', async () => {
  const saveImage = vi.fn(async () => {});
  const app = new Container([override(photoLibraryServiceProvider, { saveImage } as never)]);
  const root = await showPages(app);
  await act(async () => void app.notifier(routeStackProvider).push(<Page />));
  // Opens the menu; saving now waits for a choice.
  await act(async () => document.querySelector<HTMLButtonElement>('[data-testid=code]')?.click());
  // The new picture has to be rendered before the choice is made, since the component notes the
  // current one in an effect after rendering.
  await act(async () => app.notifier(code).renew());
  await press('保存到相册');
  // Exactly once, and with the bytes that were current at the choice rather than at the click.
  expect(saveImage).toHaveBeenCalledExactlyOnceWith(new Uint8Array([2]));
  await act(() => root.unmount());
});
