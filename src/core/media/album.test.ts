// @vitest-environment happy-dom
import { expect, test, vi } from 'vitest';
import { chooseFromAlbum } from './album.ts';

test('pictures that were picked before take no other’s place', async () => {
  const [first, second, third] = ['a.jpg', 'b.jpg', 'c.jpg'].map(
    (name) => new File(['picture'], name, { lastModified: 1 }),
  );
  vi.stubGlobal('navigator', { userActivation: { isActive: true }, userAgent: 'Chrome/120' });
  vi.spyOn(HTMLInputElement.prototype, 'click').mockImplementation(function (this: HTMLInputElement) {
    Object.defineProperty(this, 'files', { value: [first, second, third] });
    this.onchange?.(new Event('change'));
  });
  expect(await chooseFromAlbum({ limit: 2, except: ['a.jpg/7/1', undefined] })).toEqual([second, third]);
  vi.restoreAllMocks();
  vi.unstubAllGlobals();
});
