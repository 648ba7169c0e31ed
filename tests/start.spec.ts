import { expect, test } from './fixtures.ts';

test('the app opens', async ({ open }) => {
  const page = await open();
  await expect(page.locator('#root')).not.toBeEmpty();
});
