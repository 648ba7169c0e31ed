import type { AuthApi, PasswordChangeChannel, SignInClient } from '#api/auth-api.ts';
import type { AccountCancellationResult, AuthTokenResult } from '#api/auth-models.ts';
import { ApiException, isOutOfReach, isSessionExpired, SessionChangedException } from '#api/client/errors.ts';
import type { InstalledAppVersion } from '#core/config/installed-app-version.ts';
import type { DeviceIdProvider } from '#core/device/device-id-provider.ts';
import { withTimeLimit } from '#core/errors/time-limit.ts';
import type { NetworkRecoveryEvents } from '#core/network/network-recovery.ts';
import { AuthorizedAccessToken } from '#core/session/authorized-access-token.ts';
import { CurrentSession } from '#core/session/current-session.ts';
import { PendingLogout } from '#core/session/pending-logout.ts';
import type { RefreshingAccessTokenProvider } from '#core/session/refreshing-access-token-provider.ts';
import type { SecureAccountCancellationReceiptStore } from '#core/session/secure-account-cancellation-receipt-store.ts';
import {
  grantedSession,
  type SecureSessionStore,
  type StoredAuthSession,
  sameSession,
  sessionKeyOf,
} from '#core/session/secure-session-store.ts';
import type { RefreshSession } from '#core/session/session-refresh.ts';
import { AccountCleanUp, type Departure, type SignOutStep, tryAll } from '#core/session/sign-out.ts';
import { textDigest } from '#core/text-digest.ts';
import type { SecureStorage } from '#platform/secure-storage/index.ts';
import { effectOf, UnclearOutcome } from '#runtime/providers/index.ts';
import {
  type CustomerSession,
  restoredSession,
  type SocialLoginOutcome,
  StillSignedInError,
} from '../domain/auth-repository.ts';

/** The person still sees the page from which they have signed out. */
const logoutLimitMs = 1_000;

export interface RemoteAuthRepositoryParts {
  readonly api: AuthApi;
  readonly accessTokens: RefreshingAccessTokenProvider;
  readonly refreshSession: RefreshSession;
  readonly networkRecovery: NetworkRecoveryEvents;
  readonly sessions: SecureSessionStore;
  readonly deviceIds: DeviceIdProvider;
  readonly readVersion: () => Promise<InstalledAppVersion | undefined>;
  readonly receipts: SecureAccountCancellationReceiptStore;
  readonly storage: SecureStorage;
  readonly signOutSteps: readonly SignOutStep[];
}

/** The only code that writes the stored session, apart from the refresh of its tokens. Every failure is thrown. */
export class RemoteAuthRepository {
  readonly #parts: RemoteAuthRepositoryParts;
  readonly #current: CurrentSession;
  readonly #cleanUp: AccountCleanUp;
  readonly #pendingLogout: PendingLogout;
  /** The new passwords that this sign-in may have set, while nobody knows: only digests of them are kept. */
  readonly #passwordsInDoubt = new Set<string>();

  constructor(parts: RemoteAuthRepositoryParts) {
    this.#parts = parts;
    this.#current = new CurrentSession(parts.sessions);
    this.#cleanUp = new AccountCleanUp(parts.storage, parts.signOutSteps);
    this.#pendingLogout = new PendingLogout({
      ...parts,
      requests: [
        ...parts.signOutSteps.flatMap(({ beforeLogout }) => beforeLogout ?? []),
        (accessToken) => parts.api.logout(accessToken),
      ],
    });
  }

  /** Who signed in before this start. Without a network the session counts as long as its access token lives. */
  async restoreSession(): Promise<CustomerSession | undefined> {
    this.#sendPendingLogout();
    const stored = await this.#parts.sessions.read();
    await this.#cleanUp.finish(stored?.accountId);
    if (!stored) return undefined;
    try {
      await this.#parts.accessTokens.getAccessToken();
      return (await this.#stillStored(stored)) && restoredSession(stored.accountId);
    } catch (error) {
      if (error instanceof SessionChangedException) return undefined;
      if (isSessionExpired(error)) {
        await this.#endSession(stored, 'toSignInAgain');
        return undefined;
      }
      if (isOutOfReach(error)) return this.#restoreOffline(stored, error);
      throw error;
    }
  }

  /** What became of the account that was cancelled on this device, if there is one. */
  async recoverAccountCancellation(): Promise<AccountCancellationResult | undefined> {
    const receipt = await this.#parts.receipts.read();
    if (!receipt) return undefined;
    try {
      return await this.#parts.api.accountCancellationStatus(receipt);
    } catch (error) {
      if (!hasCode(error, 'ACCOUNT_CANCELLATION_RECEIPT_NOT_FOUND')) throw error;
      await this.#parts.receipts.clear();
      return undefined;
    }
  }

  loginProviders() {
    return this.#parts.api.loginProviders();
  }

  sendCode(phone: string) {
    return this.#parts.api.sendPhoneCode(phone);
  }

  login(phone: string, code: string, inviterCode?: string) {
    return this.#signIn(inviterCode, (api, client) => api.loginWithPhone(phone, code, client));
  }

  loginWithPassword(phone: string, password: string, inviterCode?: string) {
    return this.#signIn(inviterCode, (api, client) => api.loginWithPassword(phone, password, client));
  }

  loginWithCarrierToken(token: string, inviterCode?: string) {
    return this.#signIn(inviterCode, (api, client) => api.loginWithCarrierToken(token, client));
  }

  async loginWithWechat(code: string, inviterCode?: string): Promise<SocialLoginOutcome> {
    const result = await this.#parts.api.loginWithWechat(code, await this.#client(inviterCode));
    if (result.status === 'AUTHENTICATED') {
      return { kind: 'authenticated', session: await this.#save(result.session) };
    }
    return { kind: 'phoneBindingRequired', provider: 'wechat', bindingTicket: result.bindingTicket };
  }

  bindSocialLoginPhone(bindingTicket: string, phone: string, code: string, inviterCode?: string) {
    return this.#signIn(inviterCode, (api, client) =>
      api.bindWechatPhone(bindingTicket, phone, code, client),
    );
  }

  bindSocialLoginCarrierPhone(bindingTicket: string, token: string, inviterCode?: string) {
    return this.#signIn(inviterCode, (api, client) =>
      api.bindWechatCarrierPhone(bindingTicket, token, client),
    );
  }

  continueWechatLoginWithoutPhone(bindingTicket: string, inviterCode?: string) {
    return this.#signIn(inviterCode, (api, client) => api.continueWechatLogin(bindingTicket, client));
  }

  /** Fails with `StillSignedInError` when the stored session couldn't be removed; after any other failure it is gone. */
  async logout(departure: Departure = 'forGood'): Promise<void> {
    const session = await this.#removeSession();
    if (!session) return;
    await tryAll([
      ...this.#parts.signOutSteps.map((step) => () => step.suspend?.()),
      // Nobody has to wait for a backend that doesn't answer; the requests go on in the background.
      () => withTimeLimit(logoutLimitMs, this.#pendingLogout.send()),
      () => this.#cleanUp.run(session.accountId, departure),
    ]);
  }

  /** Ends the session on this device. */
  async changePassword(channel: PasswordChangeChannel, code: string, newPassword: string): Promise<void> {
    const session = await this.#current.require();
    try {
      await this.#askToEnd(session, (token) =>
        this.#parts.api.changePassword(token, channel, code, newPassword),
      );
    } catch (error) {
      if (!(await this.#hasSet(newPassword, session, error))) throw error;
    }
    await this.#endAcceptedSession(session);
  }

  /** A new password ends all sessions, which shows that it was taken when its answer got lost. */
  async #hasSet(newPassword: string, session: StoredAuthSession, error: unknown) {
    const inDoubt = this.#passwordsInDoubt;
    const digest = await textDigest(sessionKeyOf(session) + newPassword);
    const effect = effectOf(error);
    if (effect === 'unknown') inDoubt.add(digest);
    const hasEnded = isSessionExpired(error) || (effect === 'unknown' && (await this.#hasEnded(session)));
    if (!hasEnded && effect !== 'none') inDoubt.clear();
    // Of several, nobody knows which one it is.
    return hasEnded && inDoubt.size === 1 && inDoubt.has(digest);
  }

  #hasEnded(session: StoredAuthSession): Promise<boolean> {
    return this.#authorized(session, (token) => this.#parts.api.accountCancellationEligibility(token)).then(
      () => false,
      (error) => {
        if (isSessionExpired(error)) return true;
        return failAsUnclear(error);
      },
    );
  }

  async sendPasswordChangeCode(channel: PasswordChangeChannel) {
    const session = await this.#current.require();
    return this.#authorized(session, (token) => this.#parts.api.sendPasswordChangeCode(token, channel));
  }

  async accountCancellationEligibility() {
    const session = await this.#current.require();
    return this.#authorized(session, (token) => this.#parts.api.accountCancellationEligibility(token));
  }

  /** Ends the session on this device. */
  async requestAccountCancellation(): Promise<AccountCancellationResult> {
    const session = await this.#current.require();
    const result = await this.#askForCancellation(session);
    await this.#endAcceptedSession(session);
    return result;
  }

  /** If the answer got lost, or the session with it, the receipt shows whether the request has arrived. */
  async #askForCancellation(session: StoredAuthSession): Promise<AccountCancellationResult> {
    const { api, receipts } = this.#parts;
    try {
      return await this.#askToEnd(session, async (token) =>
        api.requestAccountCancellation(token, await receipts.getOrCreate()),
      );
    } catch (error) {
      const mayHaveArrived = effectOf(error) === 'unknown' || isSessionExpired(error);
      const result = mayHaveArrived && (await this.recoverAccountCancellation().catch(failAsUnclear));
      if (result) return result;
      throw error;
    }
  }

  async #signIn(
    inviterCode: string | undefined,
    request: (api: AuthApi, client: SignInClient) => Promise<AuthTokenResult>,
  ): Promise<CustomerSession> {
    return this.#save(await request(this.#parts.api, await this.#client(inviterCode)));
  }

  async #client(inviterCode: string | undefined): Promise<SignInClient> {
    const deviceId = await this.#parts.deviceIds.getOrCreate();
    const version = await this.#parts.readVersion();
    return { deviceId, appVersion: version?.versionName, buildNumber: version?.buildNumber, inviterCode };
  }

  async #save(result: AuthTokenResult): Promise<CustomerSession> {
    await this.#parts.sessions.write(grantedSession(result));
    this.#passwordsInDoubt.clear();
    await this.#cleanUp.finish(result.account.id);
    this.#sendPendingLogout();
    try {
      await this.#parts.receipts.clear();
    } catch (error) {
      console.warn('The receipt of an earlier cancellation stays until the next sign-in', error);
    }
    return {
      accountId: result.account.id,
      cancellationBlocked: result.cancellationBlocked,
      cancellationRevoked: result.cancellationRevoked,
      invitationBindingStatus: result.invitationBinding?.status,
    };
  }

  async #restoreOffline(session: StoredAuthSession, failure: unknown) {
    const stored = await this.#stillStored(session);
    if (stored && stored.accessTokenExpiresAt <= new Date()) throw failure;
    return stored && restoredSession(stored.accountId);
  }

  /** For an earlier sign-out that the backend doesn't know of yet. Nobody waits for it. */
  #sendPendingLogout() {
    void this.#pendingLogout.send().catch(() => {});
  }

  /** The same sign-in as it is stored by now, if it still is. */
  async #stillStored(session: StoredAuthSession) {
    const stored = await this.#parts.sessions.read();
    return stored && sameSession(stored, session) ? stored : undefined;
  }

  /** An action that the person confirmed for one account is never carried out for another. */
  #authorized<T>(session: StoredAuthSession, action: (token: AuthorizedAccessToken) => Promise<T>) {
    return this.#parts.accessTokens.authorized(async (token) => {
      await this.#current.check(session);
      return action(token);
    });
  }

  /** For what ends the session. Another request may learn of that first, and the answer counts all the same. */
  async #askToEnd<T>(
    session: StoredAuthSession,
    ask: (token: AuthorizedAccessToken) => Promise<T>,
  ): Promise<T> {
    const answers: T[] = [];
    try {
      await this.#authorized(session, async ({ value }) => {
        const token: AuthorizedAccessToken = new AuthorizedAccessToken(value, (action) => action(token));
        answers.push(await ask(token));
      });
    } catch (error) {
      if (answers.length === 0) throw error;
    }
    return answers[0] as T;
  }

  async #removeSession() {
    try {
      return await this.#parts.sessions.remove(async (session) => {
        await this.#cleanUp.plan(session.accountId);
        await this.#pendingLogout.prepare(session);
      });
    } catch (cause) {
      throw new StillSignedInError('The stored session could not be removed', { cause });
    }
  }

  /** For a session that the backend has ended. A failed clean-up of the account's data is only logged. */
  async #endSession(session: StoredAuthSession, departure: Departure) {
    await this.#cleanUp.plan(session.accountId);
    if (!(await this.#parts.sessions.replaceIfCurrent(session))) return;
    try {
      await this.#cleanUp.run(session.accountId, departure);
    } catch (error) {
      console.warn('Data of the account was left behind', error);
    }
  }

  /** The backend has accepted the request, and that is what the person is shown, even if the clean-up here fails. */
  async #endAcceptedSession(session: StoredAuthSession) {
    try {
      await this.#endSession(session, 'forGood');
    } catch (error) {
      console.warn('The ended session could not be removed', error);
    }
  }
}

const hasCode = (error: unknown, code: string) => error instanceof ApiException && error.error.code === code;

/** Even what has become of it couldn't be asked. */
function failAsUnclear(cause: unknown): never {
  throw new UnclearOutcome(undefined, { cause });
}
