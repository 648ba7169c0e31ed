/*
 * Checks what a Container makes of its bindings: parts gathered in a slot, and a doubled port
 * turned down.
 */
import { expect, test } from 'vitest';
import { Container, fill, fillWith, override, port, provider, slot } from './index.ts';

test('a slot holds what all features add, in the order of their bindings', () => {
  const name = provider('name', () => '缓存');
  const steps = slot<string>('steps');
  expect(new Container().read(steps)).toEqual([]);
  const container = new Container([fill(steps, '草稿'), fillWith(steps, (ref) => ref.watch(name))]);
  expect(container.read(steps)).toEqual(['草稿', '缓存']);
});

test('two features that bind the same port fail at once', () => {
  const repository = port<string>('OrderRepository');
  // The constructor itself throws, so a clash shows when the app starts and not at the first read.
  expect(() => new Container([override(repository, 'a'), override(repository, 'b')])).toThrow(
    'OrderRepository is bound twice',
  );
});
