/*
 * Checks which stretches of a text become links to the official hosts, where they begin and end,
 * and that the search stays quick on long runs of one character.
 */
import { expect, test } from 'vitest';
import { supportChatLinks } from './support-chat-links.ts';

test.each([
  ['详情见www.lanqihui.cn/help。谢谢', 'www.lanqihui.cn/help', 'https://www.lanqihui.cn/help'],
  ['(https://help.lanqihui.cn/a)?!', 'https://help.lanqihui.cn/a', 'https://help.lanqihui.cn/a'],
  ['https://help.lanqihui.cn/a_(b)', 'https://help.lanqihui.cn/a_(b)', 'https://help.lanqihui.cn/a_(b)'],
  ['HTTPS://WWW.Lanqihui.cn:443/x.', 'HTTPS://WWW.Lanqihui.cn:443/x', 'HTTPS://WWW.Lanqihui.cn:443/x'],
])('%s leads to our site', (text, written, url) => {
  expect(supportChatLinks(text).map((link) => [text.slice(link.start, link.end), link.url])).toEqual([
    [written, url],
  ]);
});

test.each([
  'http://www.lanqihui.cn',
  'https://a.www.lanqihui.cn',
  'https://www.lanqihui.cn:8443/',
  'https://www.lanqihui.cn.evil.test/',
  'https://www.lanqihui.cn@evil.test/',
  'me@www.lanqihui.cn',
  'xwww.lanqihui.cn',
  'https://www.lanqihui.cn/\u200Bhelp',
  'javascript:alert(1)',
])('%s stays plain text', (text) => {
  expect(supportChatLinks(text)).toEqual([]);
});

test.each(['a', '-', 'https://a!', 'https://www.lanqihui.cn/)'])(
  'a pasted log of %s without a space is read at once',
  (line) => {
    const begin = performance.now();
    // The x keeps the run from ending the text, so a pattern that started again at each of its
    // characters would take quadratic time.
    supportChatLinks(`${line}${line.at(-1)?.repeat(100_000)}x`);
    expect(performance.now() - begin).toBeLessThan(1000);
  },
);
