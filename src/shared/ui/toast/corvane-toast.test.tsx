// @vitest-environment happy-dom
import { act } from 'react';
import { createRoot, type Root } from 'react-dom/client';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { CorvaneToast } from './corvane-toast.ts';
import { CorvaneToastOverlay } from './corvane-toast-overlay.tsx';

let root: Root;

beforeEach(() => {
  vi.stubGlobal('IS_REACT_ACT_ENVIRONMENT', true);
  vi.useFakeTimers();
  root = createRoot(document.body.appendChild(document.createElement('div')));
  act(() => root.render(<CorvaneToastOverlay />));
});

afterEach(() => {
  act(() => CorvaneToast.dismiss());
  act(() => root.unmount());
  vi.useRealTimers();
});

const toast = () => document.querySelector('[data-testid=toast]');

const pass = (ms: number) => act(() => vi.advanceTimersByTime(ms));

test('a toast stays for its time and goes by itself', () => {
  act(() => CorvaneToast.success('地址已保存'));
  pass(2119);
  expect(toast()?.textContent).toBe('地址已保存');
  pass(1);
  expect(toast()).toBeNull();
});

test('the newest toast takes the place of the last and keeps its own time', () => {
  act(() => CorvaneToast.info('第一条'));
  pass(1500);
  act(() => CorvaneToast.info('第二条'));
  pass(1500);
  expect(toast()?.textContent).toBe('第二条');
  act(() => CorvaneToast.info('  '));
  expect(toast()?.textContent).toBe('第二条');
});
