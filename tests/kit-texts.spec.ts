import { expect, test } from './fixtures.ts';

test('at twice the text size a narrow screen cuts no label and shows nothing beyond its edge', async ({
  page,
}) => {
  await page.setViewportSize({ width: 320, height: 640 });
  await page.goto('/lab/kit.html?scale=2');
  await expect(page.getByRole('heading', { name: '按钮', exact: true })).toBeVisible();
  const cut = await page.evaluate(() => {
    const main = document.querySelector('main') as HTMLElement;
    const found = main.scrollWidth > 320 ? [`The page is ${main.scrollWidth} wide`] : [];
    for (const button of main.querySelectorAll('button')) {
      const isHidden = [...button.children].some((child) => !child.checkVisibility({ checkOpacity: true }));
      const box = button.getBoundingClientRect();
      const words = document.createRange();
      words.selectNodeContents(button);
      const text = words.getBoundingClientRect();
      const isCut = text.left < box.left - 1 || text.right > box.right + 1 || text.height > box.height + 2;
      if (button.textContent && isCut && !isHidden) found.push(button.textContent);
    }
    return found;
  });
  // An address may end in an ellipsis.
  expect(cut.filter((text) => !text.includes('上海市'))).toEqual([]);
});
