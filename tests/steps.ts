import { expect, type Page } from '@playwright/test';
import { demoPassword } from '#demo/areas/sessions.ts';

/** Signs one of the demo's people in, from the login page to the first screen. */
export async function signIn(page: Page, { phone }: { phone: string }) {
  await page.getByTestId('passwordLoginButton').click();
  await page.getByPlaceholder('手机号').fill(phone);
  await page.getByPlaceholder('密码').fill(demoPassword);
  await page.getByTestId('passwordLoginSubmitButton').click();
  await page.getByRole('button', { name: '同意并登录' }).click();
  await expect(page.getByTestId('bottomNavigationBar')).toBeVisible();
}
