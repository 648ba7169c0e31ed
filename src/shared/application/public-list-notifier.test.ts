import { beforeEach, expect, test, vi } from 'vitest';
import { networkRecoveryEventsProvider } from '#core/network/network-recovery.ts';
import { pendingAnswer } from '#runtime/async/testing/pending-answer.ts';
import { Broadcast } from '#runtime/broadcast.ts';
import { Container, notifier, override } from '#runtime/providers/index.ts';
import { PublicListNotifier } from './public-list-notifier.ts';

const fetch = vi.fn<() => Promise<readonly string[]>>();
const network = new Broadcast();
let cached: readonly string[] | undefined;

class Cities extends PublicListNotifier<string> {
  protected get cached() {
    return cached;
  }
  protected fetch = fetch;
}
const cities = notifier('cities', () => new Cities(), { retry: false });

let container: Container;
const state = () => container.read(cities);

beforeEach(() => {
  fetch.mockReset();
  cached = undefined;
  container = new Container([override(networkRecoveryEventsProvider, network.listen)]);
});
const open = () => container.listen(cities, () => {});

test('the saved list shows at once; the new one takes over, or leaves it beside its failure until the network is back', async () => {
  cached = ['杭州'];
  fetch.mockResolvedValue(['杭州', '上海']);
  const close = open();
  expect(state()).toMatchObject({ value: ['杭州'], loading: false });
  await vi.waitFor(() => expect(state().value).toEqual(['杭州', '上海']));

  fetch.mockRejectedValue(new Error('offline'));
  await container.notifier(cities).reload();
  expect(state()).toMatchObject({ value: ['杭州', '上海'], loading: false, error: new Error('offline') });

  const lost = pendingAnswer<readonly string[]>();
  fetch.mockReturnValueOnce(lost.promise).mockResolvedValue(['上海']);
  void container.notifier(cities).reload();
  network.emit();
  lost.reject(new Error('offline'));
  await vi.waitFor(() => expect(state()).toMatchObject({ value: ['上海'], hasError: false }));
  network.emit();
  expect(fetch).toHaveBeenCalledTimes(4);
  close();
});

test('whoever asks while the list is on its way gets that one', async () => {
  const answer = pendingAnswer<readonly string[]>();
  fetch.mockReturnValue(answer.promise);
  const close = open();
  const reloads = [container.notifier(cities).reload(), container.notifier(cities).reload()];
  answer.resolve(['杭州']);
  await Promise.all(reloads);
  expect(state()).toMatchObject({ value: ['杭州'], loading: false });
  expect(fetch).toHaveBeenCalledOnce();
  close();
});
