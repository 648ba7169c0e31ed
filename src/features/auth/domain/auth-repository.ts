import type { PasswordChangeChannel } from '#api/auth-api.ts';
import type {
  AccountCancellationEligibility,
  AccountCancellationResult,
  LoginProviderAvailability,
  SendCodeResult,
} from '#api/auth-models.ts';
import type { Departure } from '#core/session/sign-out.ts';
import { port } from '#runtime/providers/index.ts';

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

/** How the account session reaches the backend and the device's storage. Every failure is thrown. */
export interface AuthRepository {
  /** Who signed in before this start. Without a network the session counts as long as its access token lives. */
  restoreSession(): Promise<CustomerSession | undefined>;
  /** What became of the account that was cancelled on this device, if there is one. */
  recoverAccountCancellation(): Promise<AccountCancellationResult | undefined>;

  loginProviders(): Promise<LoginProviderAvailability>;
  sendCode(phone: string): Promise<SendCodeResult>;
  login(phone: string, code: string, inviterCode?: string): Promise<CustomerSession>;
  loginWithPassword(phone: string, password: string, inviterCode?: string): Promise<CustomerSession>;
  loginWithCarrierToken(token: string, inviterCode?: string): Promise<CustomerSession>;
  loginWithWechat(code: string, inviterCode?: string): Promise<SocialLoginOutcome>;
  bindSocialLoginPhone(
    bindingTicket: string,
    phone: string,
    code: string,
    inviterCode?: string,
  ): Promise<CustomerSession>;
  bindSocialLoginCarrierPhone(
    bindingTicket: string,
    token: string,
    inviterCode?: string,
  ): Promise<CustomerSession>;
  continueWechatLoginWithoutPhone(bindingTicket: string, inviterCode?: string): Promise<CustomerSession>;

  /** Fails with `StillSignedInError` when the stored session couldn't be removed; after any other failure it is gone. */
  logout(departure?: Departure): Promise<void>;
  /** Ends the session on this device. */
  changePassword(channel: PasswordChangeChannel, code: string, newPassword: string): Promise<void>;
  sendPasswordChangeCode(channel: PasswordChangeChannel): Promise<SendCodeResult>;
  accountCancellationEligibility(): Promise<AccountCancellationEligibility>;
  /** Ends the session on this device. */
  requestAccountCancellation(): Promise<AccountCancellationResult>;
}

/** The stored session couldn't be removed, so the next start would sign in again; `cause` is why. */
export class StillSignedInError extends Error {
  override readonly name = 'StillSignedInError';
}

export const authRepositoryProvider = port<AuthRepository>('AuthRepository');
