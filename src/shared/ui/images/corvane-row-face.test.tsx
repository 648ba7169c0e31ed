// @vitest-environment happy-dom
import { act } from 'react';
import { createRoot } from 'react-dom/client';
import { expect, test, vi } from 'vitest';
import { CorvaneRowFace } from './corvane-row-face.tsx';

/** Tells of each load what the network makes of it. */
class Picture {
  static isThere = false;
  onload = () => {};
  onerror = () => {};
  set src(_: string) {
    queueMicrotask(() => (Picture.isThere ? this.onload() : this.onerror()));
  }
}

test('a face that couldn’t be loaded is asked for again and shows once it has come', async () => {
  vi.stubGlobal('IS_REACT_ACT_ENVIRONMENT', true);
  vi.stubGlobal('Image', Picture);
  vi.useFakeTimers();
  const root = createRoot(document.body);
  const address = () => document.querySelector('span')?.style.getPropertyValue('--picture');
  await act(async () => root.render(<CorvaneRowFace url="/lin.jpg" />));
  expect(address()).toBe('url("/lin.jpg")');
  Picture.isThere = true;
  await act(() => vi.advanceTimersByTimeAsync(2000));
  // The browser takes the same address for the one that failed.
  expect(address()).not.toBe('url("/lin.jpg")');
  expect(address()).toMatch(/^url\("\/lin\.jpg#/);
  act(() => root.unmount());
  vi.useRealTimers();
});
