import type { StoredAuthSession } from '#core/session/secure-session-store.ts';
import { RealtimeConnectionManager } from '../realtime-connection-manager.ts';
import type { ScriptedServer } from './scripted-server.ts';

export const sessionOf = (accountId: string, signIn = 'first'): StoredAuthSession => ({
  accountId,
  sessionKey: signIn,
  accessToken: 'good',
  refreshToken: 'refresh',
  accessTokenExpiresAt: new Date(),
  roles: [],
});

/** A manager whose socket leads to the scripted server. Ann is signed in, and the server takes her token. */
export function managerOn(
  server: ScriptedServer,
  sources: Partial<ConstructorParameters<typeof RealtimeConnectionManager>[0]> = {},
) {
  server.validTokens.add('good');
  const manager = new RealtimeConnectionManager({
    apiBaseUrl: 'https://api.test/api/v1',
    sessionStore: { read: async () => sessionOf('ann') },
    tokenProvider: { getAccessToken: async () => 'good', refreshAccessToken: async () => 'good' },
    readVersion: async () => ({ versionName: '1.2.0', buildNumber: 12 }),
    transports: [server.transport],
    ...sources,
  });
  manager.bindAccount('ann');
  return manager;
}
