import { expect, test, vi } from 'vitest';
import { Broadcast } from './broadcast.ts';

test('a listener that fails stops no other, and one that was removed hears no more', () => {
  const report = vi.fn();
  const numbers = new Broadcast<number>(report);
  const received: string[] = [];
  numbers.listen((number) => {
    received.push(`first ${number}`);
    stopThird();
    throw new Error(`no ${number}`);
  });
  numbers.listen((number) => received.push(`second ${number}`));
  const stopThird = numbers.listen((number) => received.push(`third ${number}`));
  numbers.emit(1);
  expect(received).toEqual(['first 1', 'second 1']);
  expect(report).toHaveBeenCalledExactlyOnceWith(new Error('no 1'));
});

test('what a listener emits reaches all after what they are being told', () => {
  const numbers = new Broadcast<number>();
  const received: string[] = [];
  numbers.listen((number) => number === 1 && numbers.emit(2));
  numbers.listen((number) => received.push(`second ${number}`));
  numbers.emit(1);
  numbers.emit(3);
  expect(received).toEqual(['second 1', 'second 2', 'second 3']);
});
