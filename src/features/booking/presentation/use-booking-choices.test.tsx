// @vitest-environment happy-dom
import { act } from 'react';
import { expect, test, vi } from 'vitest';
import { pendingAnswer } from '#runtime/async/testing/pending-answer.ts';
import { routeStackProvider } from '#runtime/navigation/index.ts';
import { showPages } from '#runtime/navigation/testing/show-pages.tsx';
import { Container, Notifier, notifier } from '#runtime/providers/index.ts';
import { useBookingChoices } from './use-booking-choices.ts';

/**
 * The address the booking starts with; `far` below is what the mocked picker answers. `#at` tells
 * them apart by identity, so the picker must hand back this very `far` object and not a copy.
 */
const near = { id: 'near', mapAddress: '文新家园', doorplate: '' };
const far = { id: 'far', mapAddress: '海创园', doorplate: '' };
// The mock is hoisted above the imports, but `far` is read only when `pickAddress` is called, and
// by then it has its value.
vi.mock('#features/address/routes.ts', () => ({ pickAddress: async () => far }));

const reach = pendingAnswer<boolean>();
class Booking extends Notifier<object> {
  build() {
    return this.#at(near);
  }
  /**
   * Stays unanswered until the test resolves `reach`, which leaves time to open the chat while the
   * check is under way.
   */
  moveTo = () => reach.promise;
  placeAt(address: typeof near) {
    this.state = this.#at(address);
  }
  #at(address: typeof near) {
    const worker = { workerNo: 'W1', displayName: '' };
    return { draft: { address, worker }, service: {}, isOutOfReach: address === far };
  }
}
const booking = notifier('booking', () => new Booking());

function Page() {
  const { address } = useBookingChoices(booking as never);
  return (
    <button type="button" onClick={() => void address.run()}>
      地址
    </button>
  );
}

test('whoever is in a chat when a technician turns out not to come to their new address is asked once they are back', async () => {
  const container = new Container();
  const stack = container.notifier(routeStackProvider);
  const root = await showPages(container);
  await act(async () => void stack.push(<Page />));
  await act(async () => document.querySelector('button')?.click());
  await act(async () => void stack.push('a chat', { name: 'chat' }));
  // The answer is no while the chat covers the page, so the hook places `far` without asking. The
  // booking is then out of reach, but the page isn't on top and its effect holds the question
  // back.
  await act(async () => reach.resolve(false));
  expect(stack.top.name).toBe('chat');
  await act(async () => void stack.top.close());
  expect(stack.top.name).toBe('workerAddressConflict');
  expect(document.body.textContent).toContain('海创园');
  await act(async () => root.unmount());
});
