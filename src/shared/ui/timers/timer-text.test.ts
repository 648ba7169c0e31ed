import { expect, test } from 'vitest';
import { countdownTexts, countdownTime, elapsedTexts } from './timer-text.ts';

const now = new Date('2027-01-01T12:00:00Z');
const at = (seconds: number) => new Date(now.getTime() + seconds * 1000);

const closing = { prefix: '支付剩余', expiredText: '正在关闭', keepPrefixWhenExpired: true };
const service = { prefix: '服务倒计时', expiredText: '已达约定时长' };
const spoken = { semanticLabel: '售后处理剩余时间' };

test.each([
  ['rounds up', countdownTexts(at(0.4), now, {}), '00:01', '00:01'],
  ['an hour', countdownTexts(at(3599.2), now, {}), '01:00:00', '01:00:00'],
  ['hours', countdownTexts(at(3909), now, {}), '01:05:09', '01:05:09'],
  ['many hours', countdownTexts(at(360_000), now, {}), '100:00:00', '100:00:00'],
  ['over', countdownTexts(at(0), now, {}), '00:00', '00:00'],
  ['with a prefix', countdownTexts(at(899), now, closing), '支付剩余 14:59', '支付剩余 14:59'],
  ['over, with its prefix', countdownTexts(at(-1), now, closing), '支付剩余 正在关闭', '支付剩余 正在关闭'],
  ['over, without', countdownTexts(at(0), now, service), '已达约定时长', '服务倒计时 已达约定时长'],
  ['spoken otherwise', countdownTexts(at(180), now, spoken), '03:00', '售后处理剩余时间 03:00'],
  ['elapsed rounds down', elapsedTexts(at(-59.9), now, {}), '00:59', '00:59'],
  ['elapsed before it began', elapsedTexts(at(5), now, {}), '00:00', '00:00'],
])('%s', (_, texts, shown, read) => expect(texts).toEqual({ shown, spoken: read }));

test('a countdown begins with its whole time, though the clock is up to a second behind', () => {
  const shown = (left: number) => countdownTexts(at(left), countdownTime(now, at(left)), {}).shown;
  expect([1800, 1800.9, 1799.9, 1, 0.1, 0].map(shown)).toEqual([
    '30:00',
    '30:00',
    '29:59',
    '00:01',
    '00:01',
    '00:00',
  ]);
});
