import type { Page } from '@playwright/test';
import { expect, test } from './fixtures.ts';
import { playPhone } from './steps.ts';

test.use({ permissions: ['microphone'] });

const outcome = (page: Page) => page.locator('output').first();
const voices = (page: Page) => page.getByTestId('chatVoiceContent');

async function openComposer(page: Page) {
  await playPhone(page, { consent: true, permissions: { microphone: 'granted' } });
  await page.goto('/lab/kit.html?only=chat');
}

/** Holds the button for that long, and slides up before letting go if asked to. */
async function talk(
  page: Page,
  { ms, slide = 0, hold }: { ms: number; slide?: number; hold?: () => unknown },
) {
  const button = page.getByTestId('chatComposerHoldToTalk');
  await button.scrollIntoViewIfNeeded();
  const box = await button.boundingBox();
  const [x, y] = [(box?.x ?? 0) + 60, (box?.y ?? 0) + 20];
  await page.mouse.move(x, y);
  await page.mouse.down();
  await page.waitForTimeout(ms);
  await page.mouse.move(x, y - slide);
  await hold?.();
  await page.mouse.up();
}

test('what is said while the button is held becomes a voice message of that length', async ({ page }) => {
  // Firefox says only a moment later that it has closed one, and refuses to close it again.
  await page.addInitScript(() =>
    Object.defineProperty(AudioContext.prototype, 'state', { get: () => 'running' }),
  );
  await openComposer(page);
  await page.getByTestId('chatComposerVoiceMode').click();
  await talk(page, {
    ms: 2_600,
    hold: () => expect(page.getByText('松开 发送').first()).toBeVisible(),
  });
  await expect(outcome(page)).toHaveText(/^[23]″，解码 [23]\.\d\d 秒$/);
  const [, said, decoded] = /^(\d)″，解码 ([\d.]+)/.exec(await outcome(page).innerText()) ?? [];
  expect(Math.floor(Number(decoded))).toBe(Number(said));

  await test.step('it plays, and falls silent when somebody talks again', async () => {
    await voices(page).click();
    await expect(page.getByRole('button', { name: /^正在播放/ })).toBeVisible();
    await talk(page, {
      ms: 200,
      hold: () => expect(page.getByRole('button', { name: /^正在播放/ })).toHaveCount(0),
    });
    await expect(page.getByText('说话时间太短')).toBeVisible();
  });

  await test.step('sliding up keeps nothing, and so does a call', async () => {
    await talk(page, { ms: 1_300, slide: 54, hold: () => expect(page.getByText('上滑 取消')).toBeVisible() });
    await expect(voices(page)).toHaveCount(2);
    await talk(page, {
      ms: 1_300,
      slide: 55,
      hold: () => expect(page.getByText('下滑 继续录音')).toBeVisible(),
    });
    await talk(page, {
      ms: 1_300,
      hold: () => page.evaluate(() => window.__host?.set({ lifecycle: 'paused' })),
    });
    await expect(page.getByText('按住 说话')).toBeVisible();
    await expect(voices(page)).toHaveCount(2);
  });
});

/** The machine that runs this may have no font with emoji. On a phone all are equally wide. */
const drawAllEmoji = (page: Page) =>
  page.addInitScript(() => {
    CanvasRenderingContext2D.prototype.measureText = (text) =>
      ({ width: 10 * [...new Intl.Segmenter().segment(text)].length }) as TextMetrics;
  });

test('emoji are put where the cursor is, and go as one character', async ({ page }) => {
  await drawAllEmoji(page);
  await openComposer(page);
  const field = page.getByTestId('chatComposerInput');
  await field.fill('好的');
  await field.press('ArrowLeft');
  await page.getByTestId('chatComposerEmoji').click();
  await expect(page.getByText('使用过的表情会出现在这里')).toBeVisible();
  const firstOnes = page.getByTestId(/^chatEmoji:smileys:[0-6]$/);
  await firstOnes.first().click();
  await expect(field).toHaveValue('好😀的');

  await test.step('a long press offers colours of skin', async () => {
    const hand = page.getByRole('button', { name: '👋', exact: true });
    await expect(async () => {
      await page.getByTestId('chatComposerEmojiScroll').evaluate((scroll) => scroll.scrollBy(0, 200));
      await expect(hand).toBeAttached({ timeout: 200 });
    }).toPass();
    // Scrolling closes the colours, and a click scrolls first.
    await expect(async () => {
      await hand.click({ button: 'right' });
      await page.getByRole('menuitem', { name: '👋🏽' }).click({ timeout: 500 });
    }).toPass();
    await expect(field).toHaveValue('好😀👋🏽的');
  });

  await page.getByTestId('chatComposerEmojiBackspace').click();
  await expect(field).toHaveValue('好😀的');
  await page.getByTestId('chatComposerEmojiSend').click();
  await expect(outcome(page)).toHaveText('好😀的');
  await expect(page.getByTestId('chatComposerEmojiSend')).toBeDisabled();

  await test.step('what was used stands first the next time', async () => {
    await page.getByRole('button', { name: '切换到键盘' }).click();
    await expect(field).toBeFocused();
    await page.getByTestId('chatComposerEmoji').click();
    await expect(page.getByTestId('chatEmoji:recent:0')).toHaveText('👋');
    await expect(page.getByTestId('chatEmoji:recent:1')).toHaveText('😀');
  });
});
