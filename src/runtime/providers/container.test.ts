import { expect, test, vi } from 'vitest';
import {
  AsyncNotifier,
  asyncProvider,
  Container,
  family,
  Notifier,
  notifier,
  override,
  port,
  provider,
} from './index.ts';

class Counter extends Notifier<number> {
  build() {
    return 0;
  }
  add() {
    this.state += 1;
  }
}
const counter = notifier('counter', () => new Counter());

class Names extends AsyncNotifier<string[]> {
  async build() {
    return ['a'];
  }
}
const names = notifier('names', () => new Names());
const repository = port<{ load(id: string): Promise<string> }>('Repository');
const item = family((id: string) => asyncProvider('item', (ref) => ref.watch(repository).load(id)));

test('smoke', async () => {
  const container = new Container([override(repository, { load: async (id) => `item ${id}` })]);
  const double = provider('double', (ref) => ref.watch(counter) * 2);
  const heard: number[] = [];
  container.listen(double, (next) => heard.push(next));
  container.notifier(counter).add();
  expect(container.read(double)).toBe(2);
  container.notifier(counter).add();
  await vi.waitFor(() => expect(heard).toEqual([2, 4]));
  expect(await container.outcome(item('7'))).toBe('item 7');
  expect(await container.refresh(names)).toEqual(['a']);
  await vi.waitFor(() => expect(container.exists(names)).toBe(false));
  expect(container.exists(counter)).toBe(true);
  container.dispose();
});
