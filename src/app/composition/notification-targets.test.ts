// @vitest-environment happy-dom
import { beforeEach, expect, test } from 'vitest';
import { clientDeviceGroupProvider } from '#core/config/client-device-group.ts';
import { AppModeController, appModeProvider } from '#features/app-mode/providers.ts';
import { clientFeatureSettingsRepositoryProvider } from '#features/client-features/providers.ts';
import { conversationRepositoryProvider } from '#features/messages/providers.ts';
import {
  customerOrderRepositoryProvider,
  workerOrderRepositoryProvider,
} from '#features/orders/providers.ts';
import { notificationTargetsProvider } from '#features/push/domain/notification-target.ts';
import { PushNotificationNavigator, type PushNotificationOpen } from '#features/push/providers.ts';
import { supportChatRepositoryProvider } from '#features/support-chat/providers.ts';
import { routeStackProvider } from '#runtime/navigation/index.ts';
import { AsyncValue, Container, override, overrideWith } from '#runtime/providers/index.ts';
import type { AppMode } from '#shared/application/app-mode.ts';
import { CorvaneToast, shownToast } from '#shared/ui/toast/corvane-toast.ts';
import { notificationTargets } from './notification-targets.ts';

/**
 * Entries are added as things happen, so the expectations check the order of loading, changing
 * role and marking as read, not just that each took place.
 */
let log: string[];
let mayWork: boolean;
let wanted: boolean;
let consultationEnabled: boolean;
/** What the person does until it is known whether chats are switched on. */
let meanwhile: (container: Container) => unknown;

/**
 * Stands in for the real controller: it starts as customer, notes each attempt to change role, and
 * refuses the worker role with false when mayWork is off, leaving the state as it was.
 */
class Mode extends AppModeController {
  override async build(): Promise<AppMode> {
    return 'customer';
  }
  override async select(mode: AppMode) {
    log.push(`become ${mode}`);
    if (mode === 'worker' && !mayWork) return false;
    this.state = AsyncValue.of(mode);
    return true;
  }
}

/** Finds what starts with this letter, and nothing else. */
const find = (letter: string) => async (id: string) => {
  // Noted before the check, so a load that fails shows up as well: find('o') given gone logs load
  // gone and then rejects.
  log.push(`load ${id}`);
  if (!id.startsWith(letter)) throw new Error('not found');
  return { id } as never;
};

beforeEach(() => {
  log = [];
  mayWork = wanted = consultationEnabled = true;
  meanwhile = () => {};
  // The toast lives outside the container, so one left by an earlier case would otherwise appear
  // in the next result.
  CorvaneToast.dismiss();
});

async function open(opening: PushNotificationOpen) {
  const container: Container = new Container([
    overrideWith(appModeProvider, () => new Mode()),
    override(clientDeviceGroupProvider, AsyncValue.of('oppo')),
    override(clientFeatureSettingsRepositoryProvider, {
      async fetchSettings() {
        // The settings arrive when meanwhile has finished, which lets a test change the role while
        // the target is still waiting for them.
        await meanwhile(container);
        // The group is the one bound as the device's group above. The switch is read at this
        // moment, so a test can still change it before it calls open.
        return { groups: { oppo: { consultationEnabled } } } as never;
      },
    }),
    override(notificationTargetsProvider, notificationTargets),
    override(customerOrderRepositoryProvider, { get: find('o') } as never),
    override(workerOrderRepositoryProvider, { get: find('o') } as never),
    override(conversationRepositoryProvider, {
      conversation: find('c'),
      markRead: async (id: string) => log.push(`read ${id}`),
    } as never),
    override(supportChatRepositoryProvider, {
      // With no stored conversation the target has to ask for the summary, which knows s1 and
      // nothing else.
      storedConversationId: async () => undefined,
      summary: async () => ({ id: 's1' }),
    } as never),
  ]);
  // Waits until the role is known, so that each case begins as customer.
  await container.outcome(appModeProvider);
  const navigator = container.notifier(routeStackProvider);
  await PushNotificationNavigator.open(container, navigator, opening, () => wanted);
  // The route that the stack starts with is dropped; what remains was opened by the notification.
  const [, ...opened] = navigator.routes.map(({ name }) => `open ${name}`);
  container.dispose();
  // Routes and the toast are added after the log whatever their real moment, so their place in the
  // list says nothing about timing. Without a toast the undefined entry is filtered out.
  return [...log, ...opened, shownToast.get()?.message].filter(Boolean);
}

const order = { type: 'ORDER_CHANGED', orderId: 'o1' };
const chat = { type: 'MESSAGE_RECEIVED', conversationId: 'c1' };
const support = { type: 'SUPPORT_MESSAGE', supportConversationId: 's1' };
const worker = { targetMode: 'worker' } as const;

// An order is loaded before the role changes, so one that is gone leaves the role alone; a chat
// changes the role first and is loaded in it. A missing id or an unknown type gives nothing at
// all, and constructor, a name that plain objects inherit, has to count as unknown too.
test.each([
  [order, ['load o1', 'open customerOrderDetail']],
  [{ ...order, ...worker }, ['load o1', 'become worker', 'open workerOrderDetail']],
  [{ ...order, ...worker, orderId: 'gone' }, ['load gone', '该订单暂时无法打开']],
  [{ ...chat, ...worker }, ['become worker', 'load c1', 'read c1', 'open chat']],
  [{ ...chat, type: 'CONVERSATION_MESSAGE' }, ['load c1', 'read c1', 'open chat']],
  [{ ...chat, conversationId: 'gone' }, ['load gone', '该会话暂时无法打开']],
  [support, ['open supportChat']],
  [{ ...support, supportConversationId: 'other' }, ['该客服会话暂时无法打开']],
  [{ type: 'ORDER_CHANGED' }, []],
  [{ ...order, type: 'NEWS' }, []],
  [{ ...order, type: 'constructor' }, []],
])('%j', async (opening, steps) => {
  expect(await open(opening)).toEqual(steps);
});

test('who may not work as a technician is told that the order does not open', async () => {
  // The order itself is found, so the refusal comes from select, and the same message appears as
  // for an order that is gone.
  mayWork = false;
  expect(await open({ ...order, ...worker })).toEqual(['load o1', 'become worker', '该订单暂时无法打开']);
});

test('without chats no chat opens, and nothing is said', async () => {
  // Not even a load is noted, because the switch is checked before the conversation is fetched.
  consultationEnabled = false;
  expect(await open(chat)).toEqual([]);
});

test('a chat opens in the role to which the person has changed while the network was away', async () => {
  // Runs inside fetchSettings, hence after the opening has begun as customer but before the chat
  // is loaded.
  meanwhile = (container) => container.notifier(appModeProvider).select('worker');
  const steps = await open(chat);
  expect(steps).toEqual(['become worker', 'become worker', 'load c1', 'read c1', 'open chat']);
});

test('what nobody wants any more ends silently, in the role that it began in', async () => {
  // The opening asks for the worker role and its chat exists, yet neither a change of role nor a
  // message may follow.
  wanted = false;
  expect(await open({ ...chat, ...worker })).toEqual([]);
});
