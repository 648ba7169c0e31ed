import type { PasswordChangeChannel } from '#api/auth-api.ts';
import type {
  AccountCancellationEligibility,
  AccountCancellationResult,
  LoginProviderAvailability,
  SendCodeResult,
} from '#api/auth-models.ts';
import { port } from '#runtime/providers/index.ts';
import type { CustomerSession } from './customer-session.ts';
import type { SocialLoginOutcome } from './social-login.ts';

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
  logout(): Promise<void>;
  /** Ends the session on this device. */
  changePassword(channel: PasswordChangeChannel, code: string, newPassword: string): Promise<void>;
  sendPasswordChangeCode(channel: PasswordChangeChannel): Promise<SendCodeResult>;
  accountCancellationEligibility(): Promise<AccountCancellationEligibility>;
  /** Ends the session on this device. */
  requestAccountCancellation(): Promise<AccountCancellationResult>;
}

/** The stored session couldn't be removed, so the next start would sign in again; `cause` says why. */
export class StillSignedInError extends Error {
  override readonly name = 'StillSignedInError';
}

export const authRepositoryProvider = port<AuthRepository>('AuthRepository');
