import { expect, test } from 'vitest';
import { tokensCss } from './tokens-css.ts';

test('the stylesheet holds the values of the theme', async () => {
  await expect(tokensCss()).toMatchFileSnapshot('./tokens.css');
});
