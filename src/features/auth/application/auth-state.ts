import type { AccountCancellationResult } from '#api/auth-models.ts';
import { ApiConnectionException, ApiException } from '#api/client/errors.ts';
import { errorText } from '#core/errors/error-text.ts';
import type { CustomerSession } from '../domain/customer-session.ts';

/**
 * Which screen the application shows: the splash while `initializing`, the recovery page after `recoveryFailed`, the
 * login page when `unauthenticated`, a shell when `authenticated`.
 */
export type AuthStatus = 'initializing' | 'recoveryFailed' | 'unauthenticated' | 'authenticated';

/** A failure as screens tell it. */
export interface AuthError {
  readonly code: string;
  readonly message: string;
}

export interface AuthState {
  readonly status: AuthStatus;
  /** Present exactly while `authenticated`. */
  readonly session?: CustomerSession;
  /** An action is under way; others are refused. */
  readonly isBusy: boolean;
  /** Stays until a screen takes it or the next action begins. */
  readonly error?: AuthError;
  /** Why the person is still signed in after asking to sign out. The application's root tells it as a toast. */
  readonly logoutError?: AuthError;
  /** The cancellation that was asked for on this device. It outlasts the session. */
  readonly cancellationStatus?: AccountCancellationResult;
}

export function authErrorOf(error: unknown): AuthError {
  return { code: codeOf(error), message: errorText(error) };
}

function codeOf(error: unknown) {
  if (error instanceof ApiException) return error.error.code;
  return error instanceof ApiConnectionException ? 'NETWORK_ERROR' : 'UNKNOWN_ERROR';
}
