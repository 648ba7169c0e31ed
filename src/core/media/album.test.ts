// @vitest-environment happy-dom
import { expect, test, vi } from 'vitest';
import { chooseFromAlbum } from './album.ts';

test('pictures that were picked before take no other’s place, and whoever marks too many hears of it', async () => {
  const [first, second, third] = ['a.jpg', 'b.jpg', 'c.jpg'].map(
    (name) => new File(['picture'], name, { lastModified: 1 }),
  );
  // `chooseFromAlbum` refuses without a user activation, and from version 113 on it relies on
  // `cancel` instead of the focus fallback.
  vi.stubGlobal('navigator', { userActivation: { isActive: true }, userAgent: 'Chrome/120' });
  vi.spyOn(HTMLInputElement.prototype, 'click').mockImplementation(function (this: HTMLInputElement) {
    // No real chooser opens, so the click itself supplies the files and reports the change.
    Object.defineProperty(this, 'files', { value: [first, second, third] });
    this.onchange?.(new Event('change'));
  });
  const onOverflow = vi.fn();
  const choice = { limit: 2, except: ['a.jpg/7/1', undefined], onOverflow };
  // The origin a.jpg/7/1 is name, size and modification time. It is removed before counting, so
  // two remain and the limit of 2 holds.
  expect(await chooseFromAlbum(choice)).toEqual([second, third]);
  expect(onOverflow).not.toHaveBeenCalled();
  // Now all three count: 3 > 2 calls `onOverflow`, and the first two are kept.
  expect(await chooseFromAlbum({ limit: 2, onOverflow })).toEqual([first, second]);
  expect(onOverflow).toHaveBeenCalledOnce();
  vi.restoreAllMocks();
  vi.unstubAllGlobals();
});
