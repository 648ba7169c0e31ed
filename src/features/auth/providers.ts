/** What other features and the application's root need of the account session. */
export { type AuthController, authProvider } from './application/auth-controller.ts';
export type { AuthError, AuthState, AuthStatus } from './application/auth-state.ts';
export { realtimeConnectionManagerProvider } from './application/realtime-connection-manager.ts';
export { socialLoginAuthorizationServiceProvider } from './data/social-login-authorization-service.ts';
export { authRepositoryProvider } from './domain/auth-repository.ts';
export type { CustomerSession } from './domain/customer-session.ts';
