import { port } from '#runtime/providers/index.ts';
import type { RemoteAuthRepository } from '../data/remote-auth-repository.ts';

/**
 * Who is signed in. It stays the same object until the person signs in or out, so caches and sockets can follow its
 * identity.
 */
export interface CustomerSession {
  readonly accountId: string;
  /** An earlier cancellation of the account couldn't be carried out. Known only right after signing in. */
  readonly cancellationBlocked: boolean;
  /** Signing in took a pending cancellation back. Known only right after signing in. */
  readonly cancellationRevoked: boolean;
  /** What became of the inviter's code. Known only right after signing in. */
  readonly invitationBindingStatus?: string;
}

export const restoredSession = (accountId: string): CustomerSession => ({
  accountId,
  cancellationBlocked: false,
  cancellationRevoked: false,
});

export type SocialLoginProvider = 'wechat' | 'apple';

/** What a sign-in with WeChat leads to. */
export type SocialLoginOutcome = SocialLoginAuthenticated | SocialLoginPhoneBindingRequired;

export interface SocialLoginAuthenticated {
  readonly kind: 'authenticated';
  readonly session: CustomerSession;
}

/** The account has no phone number yet. The ticket lets it bind one, or go on without. */
export interface SocialLoginPhoneBindingRequired {
  readonly kind: 'phoneBindingRequired';
  readonly provider: SocialLoginProvider;
  readonly bindingTicket: string;
}

/** The stored session couldn't be removed, so the next start would sign in again; `cause` is why. */
export class StillSignedInError extends Error {
  override readonly name = 'StillSignedInError';
}

/** How the account session reaches the backend and the device's storage. */
export type AuthRepository = RemoteAuthRepository;

export const authRepositoryProvider = port<AuthRepository>('AuthRepository');
