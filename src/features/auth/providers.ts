import type { RealtimeConnectionManager } from '#api/realtime/realtime-connection-manager.ts';
import { provider } from '#runtime/providers/index.ts';

/** What other features and the app's root need of the account session. */
export {
  type AuthController,
  type AuthError,
  type AuthState,
  authProvider,
} from './application/auth-controller.ts';
export { socialLoginAuthorizationServiceProvider } from './data/social-login-authorization-service.ts';
export { authRepositoryProvider } from './domain/auth-repository.ts';

/** The app's one realtime connection; whoever follows the account binds it to the one that is signed in. */
export const realtimeConnectionManagerProvider = provider<RealtimeConnectionManager | undefined>(
  'realtimeConnectionManager',
  () => undefined,
  { keep: true },
);
