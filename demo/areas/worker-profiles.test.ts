/*
 * Starts a fresh demo for each test and signs in over its HTTP API with the client code from #api,
 * so that routes and domain logic are checked together. The answer under test is
 * canEnterWorkbench, worked out from the profile and the onboarding record that the server
 * returns. Actions then change the server's state directly, and the same question is asked again.
 */
import { afterEach, beforeEach, expect, test } from 'vitest';
import { AuthApi } from '#api/auth-api.ts';
import { ApiClient } from '#api/client/api-client.ts';
import { WorkerProfileApi } from '#api/worker-profile-api.ts';
import { workerProfileFrom } from '#features/profile/domain/worker-profile.ts';
import { workerProfileData } from '#features/profile/domain/worker-profile-data.ts';
import { builtPages } from '../pages.ts';
import { accountIdOf, people } from '../people.ts';
import { type Demo, startDemo } from '../start-demo.ts';
import { demoPassword } from './sessions.ts';
import { workerProfiles } from './worker-profiles.ts';

const client = new ApiClient({ readVersion: async () => undefined });

let demo: Demo;
beforeEach(async () => {
  demo = await startDemo({ pages: builtPages('dist') });
});
afterEach(() => demo.close());

async function workbenchIsOpenTo({ phone }: (typeof people)[number]) {
  const apiBase = `${demo.url}/api/v1`;
  const { accessToken } = await new AuthApi(client, apiBase).loginWithPassword(phone, demoPassword, {
    deviceId: 'test',
  });
  const api = new WorkerProfileApi(client, apiBase);
  const profile = workerProfileFrom(await api.getProfile(accessToken));
  return workerProfileData(profile, await api.getOnboarding(accessToken)).canEnterWorkbench;
}

test('only the approved technician may work, and only while the approval lasts', async () => {
  const open = await Promise.all(people.map(workbenchIsOpenTo));
  expect(open).toEqual([false, false, true, false]);
  const { actions } = demo.use(workerProfiles);
  // Withdrawing touches the profile and leaves the onboarding record alone, which is why a single
  // approve is enough to open the workbench again.
  actions.withdrawApproval(accountIdOf(people[2]));
  expect(await workbenchIsOpenTo(people[2])).toBe(false);
  actions.approve(accountIdOf(people[2]));
  expect(await workbenchIsOpenTo(people[2])).toBe(true);
});
