import { beforeEach, expect, test } from 'vitest';
import { type Host, HostError } from '#platform/host/index.ts';
import { AppPermissions } from './app-permissions.ts';

let log: string[];
let device: object | null;
let states: Record<string, string>;
/** Answers the system's questions that are open, the oldest first. */
let questions: ((state: string | Promise<string>) => void)[];
let explained: boolean;
let permissions: AppPermissions;

beforeEach(() => {
  log = [];
  device = { manufacturer: 'OPPO' };
  states = {};
  questions = [];
  explained = true;
  const host = {
    invoke: async (_: string, method: string, args?: { permission: string }) => {
      const permission = args?.permission ?? '';
      if (method === 'getDeviceBrand') return device;
      if (method === 'getPermission') return states[permission] ?? 'askable';
      log.push(`ask ${permission}`);
      return new Promise((resolve) => questions.push(resolve));
    },
  } as unknown as Host;
  permissions = new AppPermissions(host, () => ({
    explain: async ({ displayName, purpose }) => {
      log.push(`explain ${displayName}: ${purpose}`);
      return explained;
    },
    showPurposeDuring: async (_, request) => {
      log.push('show');
      return request().finally(() => log.push('hide'));
    },
  }));
});

const settled = () => new Promise((resolve) => setTimeout(resolve));

test('one question at a time, and one answer for all who ask the same', async () => {
  const cameras = [permissions.camera('拍照。'), permissions.camera('扫码。')];
  const microphone = permissions.microphone('录音。');
  await settled();
  expect(log).toEqual(['ask camera']);
  questions[0]?.('granted');
  expect(await Promise.all(cameras)).toEqual([true, true]);
  await settled();
  expect(log).toEqual(['ask camera', 'ask microphone']);
  questions[1]?.('denied');
  expect(await microphone).toBe(false);
});

test('a question that gets no answer holds up no other, and what the person allowed counts', async () => {
  const camera = permissions.camera('拍照。');
  const microphone = permissions.microphone('录音。');
  await settled();
  states.notifications = 'granted';
  expect(await permissions.notifications()).toBe('granted');
  states.camera = 'granted';
  questions[0]?.(Promise.reject(new HostError('TIMEOUT')));
  expect(await camera).toBe(true);
  await settled();
  questions[1]?.('granted');
  expect(await microphone).toBe(true);
});

test.each(['granted', 'denied'])('what is settled as %s is not asked for, nor the maker', async (state) => {
  device = null;
  states.notifications = state;
  expect(await permissions.notifications()).toBe(state);
});

test('a phone that does not name its maker fails one request and holds up none', async () => {
  device = null;
  const camera = permissions.camera('');
  states.microphone = 'granted';
  const microphone = permissions.microphone('');
  await expect(camera).rejects.toThrow('无法读取设备品牌，请稍后重试权限申请');
  expect(await microphone).toBe(true);
});

test('some makers want the purpose explained first, and a no is not final', async () => {
  device = { manufacturer: ' HUAWEI ' };
  explained = false;
  expect(await permissions.request('camera', '相机', '拍照。')).toBe('askable');
  expect(log).toEqual(['explain 相机: 拍照。']);
});

test('others want it seen beside the question', async () => {
  device = { manufacturer: 'Other', brand: 'Redmi' };
  const camera = permissions.camera('拍照。');
  await settled();
  expect(log).toEqual(['show', 'ask camera']);
  questions[0]?.('granted');
  expect(await camera).toBe(true);
  expect(log.at(-1)).toBe('hide');
});
