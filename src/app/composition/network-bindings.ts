/*
 * Builds the objects through which the app reaches the backend and binds them to providers. One
 * API client, one session store and one source of access tokens are wired together first; the
 * realtime connection uses the same store and tokens, and the conversation events are taken from
 * that connection. The bindings then hand these shared objects to the features, so requests and
 * realtime events belong to the same session.
 */
import { AuthApi } from '#api/auth-api.ts';
import { ApiClient } from '#api/client/api-client.ts';
import {
  type Backend,
  backendProvider,
  clientFeatureSettingsApiProvider,
  regionCodesApiProvider,
} from '#api/endpoints.ts';
import { ConversationsRealtimeClient } from '#api/realtime/conversations-realtime-client.ts';
import { RealtimeConnectionManager } from '#api/realtime/realtime-connection-manager.ts';
import { noticeConnectionProvider } from '#app/lifecycle/account-notices.ts';
import { sessionEndingsProvider } from '#app/lifecycle/ended-session-notice.ts';
import type { AppConfig } from '#core/config/app-config.ts';
import { readInstalledAppVersion } from '#core/config/installed-app-version.ts';
import { DeviceIdProvider } from '#core/device/device-id-provider.ts';
import { networkRecoveryEventsProvider, phoneNetworkEvents } from '#core/network/network-recovery.ts';
import { regionRepositoryProvider } from '#core/regions/regions.ts';
import { RefreshingAccessTokenProvider } from '#core/session/refreshing-access-token-provider.ts';
import { grantedSession, SecureSessionStore } from '#core/session/secure-session-store.ts';
import type { RefreshSession } from '#core/session/session-refresh.ts';
import { realtimeConnectionManagerProvider } from '#features/auth/providers.ts';
import {
  clientFeatureConfigurationChangesProvider,
  clientFeatureSettingsRepositoryProvider,
} from '#features/client-features/providers.ts';
import { workerOnboardingChangesProvider } from '#features/profile/providers.ts';
import { secureStorage } from '#platform/secure-storage/index.ts';
import { type Binding, override, overrideWith } from '#runtime/providers/index.ts';

/** What reaches the backend, made once and shared by the bindings of all areas. */
export type Network = ReturnType<typeof createNetwork>;

/** Makes the objects and connects nothing. */
export function createNetwork({ apiBaseUrl }: AppConfig) {
  const client = new ApiClient();
  // Each call makes a new API object, but they share the one client and with it the access tokens.
  const endpoint: Backend['endpoint'] = (Api) => new Api(client, apiBaseUrl);

  const authApi = endpoint(AuthApi);
  const sessions = new SecureSessionStore(secureStorage);
  const refreshSession: RefreshSession = async (refreshToken, refreshRequestId) =>
    grantedSession(await authApi.refresh(refreshToken, refreshRequestId));
  const accessTokens = new RefreshingAccessTokenProvider(sessions, refreshSession);
  // Set afterwards because the objects need each other in a circle: the tokens are refreshed
  // through authApi, authApi sends through the client, and the client takes its tokens from here.
  client.accessTokens = accessTokens;

  const realtime = new RealtimeConnectionManager({
    apiBaseUrl,
    sessionStore: sessions,
    tokenProvider: accessTokens,
    readVersion: readInstalledAppVersion,
  });
  const conversationEvents = new ConversationsRealtimeClient(realtime);
  const deviceIds = new DeviceIdProvider(secureStorage);
  return {
    endpoint,
    authApi,
    sessions,
    refreshSession,
    accessTokens,
    deviceIds,
    realtime,
    conversationEvents,
  };
}

export function networkBindings({
  endpoint,
  accessTokens,
  realtime,
  conversationEvents,
}: Network): readonly Binding[] {
  return [
    override(backendProvider, { endpoint, authorized: accessTokens.authorized }),
    overrideWith(clientFeatureSettingsRepositoryProvider, (ref) => {
      // The API object is looked up once, when the repository is built; each fetchSettings then
      // calls it anew.
      const api = ref.read(clientFeatureSettingsApiProvider);
      return { fetchSettings: () => api.get() };
    }),
    overrideWith(regionRepositoryProvider, (ref) => {
      const api = ref.read(regionCodesApiProvider);
      // Callers expect the bare list, so it is taken out of the answer's items.
      return { listChildren: async (parentCode) => (await api.listChildren(parentCode)).items };
    }),
    overrideWith(realtimeConnectionManagerProvider, (ref) => {
      // The connection was made by createNetwork and is merely handed out here, but its end is
      // tied to this provider: disposal closes it and also stops listening to the phone's network.
      ref.onDispose(() => realtime.close());
      ref.onDispose(phoneNetworkEvents(() => realtime.hurry()));
      return realtime;
    }),
    // A backend that was away for minutes leaves the same failures behind as a phone without a network.
    override(networkRecoveryEventsProvider, (listener) => {
      // Both sources call the same listener, so one recovery can reach it twice, first when the
      // phone is online again and then when the realtime connection is ready. A listener has to
      // bear that.
      const ends = [phoneNetworkEvents(listener), realtime.onReady(listener)];
      // Ending the subscription must end both sources, or the listener would still be called by
      // the other one.
      return () => {
        for (const end of ends) end();
      };
    }),
    override(sessionEndingsProvider, accessTokens.onSessionEnded),
    override(noticeConnectionProvider, conversationEvents),
    override(clientFeatureConfigurationChangesProvider, conversationEvents.configurationChanges.listen),
    override(workerOnboardingChangesProvider, conversationEvents.onboardingChanges.listen),
  ];
}
