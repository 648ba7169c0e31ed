/*
 * Opens the whole kit at double text size on a screen 320 pixels wide and looks for content that
 * is wider than the screen or labels that outgrow their buttons.
 */
import { expect, test, withMotion } from './fixtures.ts';

test.use(withMotion);

test('at twice the text size a narrow screen shows nothing beyond its edge and every button’s whole label', async ({
  page,
}) => {
  await page.setViewportSize({ width: 320, height: 640 });
  await page.goto('/lab/kit.html?scale=2');
  await expect(page.getByRole('heading', { name: '按钮', exact: true })).toBeVisible();
  expect(await page.locator('main').evaluate((main) => main.scrollWidth)).toBe(320);

  const cutLabels = await page.locator('#buttons button').evaluateAll((buttons) =>
    buttons.flatMap((button) => {
      const box = button.getBoundingClientRect();
      const words = document.createRange();
      words.selectNodeContents(button);
      const text = words.getBoundingClientRect();
      // The range measures the words themselves, which may be larger than the button around them.
      // One pixel sideways and two in height are allowed for rounding.
      const isCut = text.left < box.left - 1 || text.right > box.right + 1 || text.height > box.height + 2;
      return button.textContent && isCut ? [button.textContent] : [];
    }),
  );
  expect(cutLabels).toEqual([]);
});
