// @vitest-environment happy-dom
import { beforeEach, expect, test } from 'vitest';
import { clientDeviceGroupProvider } from '#core/config/client-device-group.ts';
import { AppModeController, appModeProvider } from '#features/app-mode/providers.ts';
import { clientFeatureSettingsRepositoryProvider } from '#features/client-features/providers.ts';
import { routeStackProvider } from '#runtime/navigation/index.ts';
import { AsyncValue, Container, override, overrideWith } from '#runtime/providers/index.ts';
import type { AppMode } from '#shared/application/app-mode.ts';
import { notificationTargetsProvider } from '#shared/application/feature-slots.ts';
import { CorvaneToast, shownToast } from '#shared/ui/toast/corvane-toast.ts';
import type { PushNotificationOpen } from '../domain/push-notification-open.ts';
import { PushNotificationNavigator } from './push-notification-navigator.ts';

/**
 * Collects role changes, loads and openings in the order in which they happen, so the tests can
 * compare sequences and not just results.
 */
let log: string[];
let mayWork: boolean;
let wanted: boolean;
let consultationEnabled: boolean;

class Mode extends AppModeController {
  override async build(): Promise<AppMode> {
    return 'customer';
  }
  /**
   * The attempt is logged before it is decided, so a refused change still shows up as a step. A
   * refusal returns false and leaves the state as it was.
   */
  override async select(mode: AppMode) {
    log.push(`become ${mode}`);
    if (mode === 'worker' && !mayWork) return false;
    this.state = AsyncValue.of(mode);
    return true;
  }
}

/** Each target loads what starts with its own letter, and nothing else. */
const load = (name: string) => async (id: string) => {
  // Logged before the check, which is why an id that can't be found still leaves a load step.
  log.push(`load ${id}`);
  if (!id.startsWith(name)) throw new Error('not found');
  return () => log.push(`open ${id}`);
};

beforeEach(() => {
  log = [];
  mayWork = wanted = consultationEnabled = true;
  // The shown toast lives outside the container, so one left by an earlier test would end up in
  // the next result.
  CorvaneToast.dismiss();
});

/**
 * Runs one notification through a fresh container and returns the logged steps, followed by the
 * toast's message if there is one.
 */
async function open(opening: PushNotificationOpen, targets = true) {
  const container = new Container([
    overrideWith(appModeProvider, () => new Mode()),
    override(clientDeviceGroupProvider, AsyncValue.of('oppo')),
    override(clientFeatureSettingsRepositoryProvider, {
      fetchSettings: async () => ({ groups: { oppo: { consultationEnabled } } }) as never,
    }),
    override(
      notificationTargetsProvider,
      targets
        ? [
            { customerOrder: load('o'), workerOrder: load('o'), conversation: load('c') },
            { support: load('s') },
          ]
        : [],
    ),
  ]);
  // The role is settled as customer before the notification is opened.
  await container.outcome(appModeProvider);
  const navigator = container.notifier(routeStackProvider);
  await PushNotificationNavigator.open(container, navigator, opening, () => wanted);
  container.dispose();
  return [...log, shownToast.get()?.message].filter(Boolean);
}

/**
 * The first letter of an id decides whether its loader finds it: `o1` suits the orders, while
 * `gone` and `other` suit none of the loaders they are given to.
 */
const order = { type: 'ORDER_CHANGED', orderId: 'o1' };
const chat = { type: 'MESSAGE_RECEIVED', conversationId: 'c1' };
const support = { type: 'SUPPORT_MESSAGE', supportConversationId: 's1' };
const worker = { targetMode: 'worker' } as const;

// An order is loaded before the role changes, so a missing one leaves the person in the old role.
// A chat changes the role first. The last two rows lack an order id or have an unknown type, and
// do nothing at all.
test.each([
  [order, ['load o1', 'open o1']],
  [{ ...order, ...worker }, ['load o1', 'become worker', 'open o1']],
  [{ ...order, ...worker, orderId: 'gone' }, ['load gone', '该订单暂时无法打开']],
  [{ ...chat, ...worker }, ['become worker', 'load c1', 'open c1']],
  [{ ...chat, conversationId: 'gone' }, ['load gone', '该会话暂时无法打开']],
  [support, ['load s1', 'open s1']],
  [{ ...support, supportConversationId: 'other' }, ['load other', '该客服会话暂时无法打开']],
  [{ type: 'ORDER_CHANGED' }, []],
  [{ ...order, type: 'NEWS' }, []],
])('%j', async (opening, steps) => {
  expect(await open(opening)).toEqual(steps);
});

test('who may not work as a technician is told that the order does not open', async () => {
  mayWork = false;
  // The order was loaded, but the refused role keeps its page from opening.
  expect(await open({ ...order, ...worker })).toEqual(['load o1', 'become worker', '该订单暂时无法打开']);
});

test('without chats no chat opens, and nothing is said', async () => {
  consultationEnabled = false;
  expect(await open(chat)).toEqual([]);
});

test('what nobody wants any more ends silently, in the role that it began in', async () => {
  wanted = false;
  // No role change is logged either, because the wish is checked before the target is loaded.
  expect(await open({ ...chat, ...worker })).toEqual([]);
});

test('a page that does not exist yet is told like one that can not be opened', async () => {
  // With no targets registered there is no load step, yet the message can still name the order, as
  // its wording comes from the notification's type.
  expect(await open({ ...order, ...worker }, false)).toEqual(['该订单暂时无法打开']);
});
