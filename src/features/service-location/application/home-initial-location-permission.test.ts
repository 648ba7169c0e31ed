/*
 * Checks when the app puts its own question for the location, using fake permissions and storage
 * in memory.
 */
import { expect, test, vi } from 'vitest';
import type { AppPermissions, PermissionStatus } from '#core/permissions/app-permissions.ts';
import { memorySecureStorage } from '#platform/secure-storage/index.ts';
import { HomeInitialLocationPermission } from './home-initial-location-permission.ts';

/**
 * Shared by all visits on purpose: each visit builds a new object, as a new run of the app would,
 * while the stored answer stays.
 */
const storage = memorySecureStorage();

function visit(status: PermissionStatus = 'askable', explanationAdvised = false) {
  const request = vi.fn<AppPermissions['request']>().mockResolvedValue('granted');
  const permissions = {
    status: async () => status,
    isExplanationAdvised: async () => explanationAdvised,
    request,
  };
  return {
    request,
    permission: new HomeInitialLocationPermission(permissions as unknown as AppPermissions, storage),
  };
}

// The order counts. Once the question has been asked, the storage settles every later visit, so
// the other reasons must be tested before that.
test('a person is asked for the location once, and never by surprise', async () => {
  for (const settled of [visit('granted'), visit('denied'), visit('askable', true)]) {
    expect(await settled.permission.requestOnce(() => true)).toBe(false);
    expect(settled.permission.handled).toBe(true);
    expect(settled.request).not.toHaveBeenCalled();
  }

  const { permission, request } = visit();
  // A no from `canPrompt` leaves the question open for a later call.
  expect(await permission.requestOnce(() => false)).toBe(false);
  expect(permission.handled).toBe(false);
  // Two calls at the same time share one question and its answer.
  const answers = [permission.requestOnce(() => true), permission.requestOnce(() => true)];
  expect(await Promise.all(answers)).toEqual([true, true]);
  expect(request).toHaveBeenCalledTimes(1);

  const nextRun = visit();
  expect(await nextRun.permission.requestOnce(() => true)).toBe(false);
  expect(nextRun.request).not.toHaveBeenCalled();
});
