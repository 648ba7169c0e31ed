import { expect, test } from 'vitest';
import { AppVersionsApi } from '#api/app-versions-api.ts';
import { ApiClient } from '#api/client/api-client.ts';
import { builtPages } from '../pages.ts';
import { startDemo } from '../start-demo.ts';
import { appVersions } from './app-versions.ts';

test('a release is offered to older installations and required of those that it leaves behind', async () => {
  const demo = await startDemo({ pages: builtPages('dist') });
  const api = new AppVersionsApi(new ApiClient({ readVersion: async () => undefined }), `${demo.url}/api/v1`);
  const updateFor = async (buildNumber: number) =>
    (await api.check('ANDROID', '1.0.0', buildNumber)).updateType;

  expect(await updateFor(1)).toBe('none');
  demo.use(appVersions).actions.publish(5, 3);
  expect(await Promise.all([2, 3, 5].map(updateFor))).toEqual(['required', 'recommended', 'none']);
  await demo.close();
});
