import { expect, test } from 'vitest';
import { validVersion } from './installed-app-version.ts';

test.each([
  [' 2.3.0 ', '2147483647', { versionName: '2.3.0', buildNumber: 2147483647 }],
  ['2.3.0', '2147483648', undefined],
  ['2.3.0', '0', undefined],
  ['2.3.0', '1a', undefined],
  [' ', '1', undefined],
  ['x'.repeat(33), '1', undefined],
])('version "%s" with build %s', (versionName, buildNumber, expected) => {
  expect(validVersion({ versionName, buildNumber })).toEqual(expected);
});
