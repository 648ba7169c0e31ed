import type { PasswordChangeChannel } from '#api/auth-api.ts';
import type {
  AccountCancellationResult,
  LoginProviderAvailability,
  SendCodeResult,
} from '#api/auth-models.ts';
import { ApiConnectionException, ApiException } from '#api/client/errors.ts';
import { errorText } from '#core/errors/error-text.ts';
import type { Departure } from '#core/session/sign-out.ts';
import { LatestOnly } from '#runtime/async/latest-only.ts';
import { SingleFlight } from '#runtime/async/single-flight.ts';
import { Notifier, notifier } from '#runtime/providers/index.ts';
import {
  type AuthRepository,
  authRepositoryProvider,
  type CustomerSession,
  type SocialLoginOutcome,
  StillSignedInError,
} from '../domain/auth-repository.ts';
import { invitationNotice, loginInviterCodeProvider } from './login-invitation-controller.ts';

/**
 * Which screen the app shows: the splash while `initializing`, the recovery page after `recoveryFailed`, the
 * login page when `unauthenticated`, a shell when `authenticated`.
 */
export type AuthStatus = 'initializing' | 'recoveryFailed' | 'unauthenticated' | 'authenticated';

/** A failure as screens show it. */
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
  /** Why the person is still signed in after asking to sign out. The app's root shows it as a toast. */
  readonly logoutError?: AuthError;
  /** The cancellation that was asked for on this device. It outlasts the session. */
  readonly cancellationStatus?: AccountCancellationResult;
}

type SignInNotices = Partial<Omit<CustomerSession, 'accountId'>>;

/**
 * The one place that knows whether somebody is signed in, and through which every sign-in and sign-out goes.
 *
 * One action runs at a time: while `isBusy`, others return at once and change nothing. An action never throws; its
 * failure is the state's `error` and shows in its result.
 */
export class AuthController extends Notifier<AuthState> {
  readonly #restoring = new SingleFlight<void>();
  /** A sign-in or sign-out while the stored session is being restored wins over the restored one. */
  readonly #sessionChanges = new LatestOnly();
  /** What else came of the last sign-in, until a screen takes it. */
  #notices: SignInNotices = {};

  override build(): AuthState {
    queueMicrotask(() => this.restoreSession());
    return { status: 'initializing', isBusy: false };
  }

  /** Runs by itself at the start, and again when the person asks for it after a failure. */
  async restoreSession(): Promise<void> {
    if (!this.state.isBusy) await this.#restoring.run(() => this.#restore());
  }

  sendCode(phone: string): Promise<SendCodeResult | undefined> {
    return this.#runAction((repository) => repository.sendCode(phone));
  }

  login(phone: string, code: string): Promise<boolean> {
    return this.#signIn((repository) => repository.login(phone, code, this.#inviterCodeIfAny));
  }

  loginWithPassword(phone: string, password: string): Promise<boolean> {
    return this.#signIn((repository) =>
      repository.loginWithPassword(phone, password, this.#inviterCodeIfAny),
    );
  }

  loginWithCarrierToken(token: string): Promise<boolean> {
    return this.#signIn((repository) => repository.loginWithCarrierToken(token, this.#inviterCodeIfAny));
  }

  /** The person is signed in only if the outcome is `authenticated`; otherwise its ticket lets them bind a phone number. */
  loginWithWechat(code: string): Promise<SocialLoginOutcome | undefined> {
    return this.#changeSession(async (repository) => {
      const outcome = await repository.loginWithWechat(code, this.#inviterCodeIfAny);
      if (outcome.kind === 'authenticated') this.#setSignedIn(outcome.session);
      return outcome;
    });
  }

  bindSocialLoginPhone(bindingTicket: string, code: string, phone: string): Promise<boolean> {
    return this.#signIn((repository) =>
      repository.bindSocialLoginPhone(bindingTicket, phone, code, this.#inviterCode),
    );
  }

  bindSocialLoginCarrierPhone(bindingTicket: string, token: string): Promise<boolean> {
    return this.#signIn((repository) =>
      repository.bindSocialLoginCarrierPhone(bindingTicket, token, this.#inviterCode),
    );
  }

  continueWechatLoginWithoutPhone(bindingTicket: string): Promise<boolean> {
    return this.#signIn((repository) =>
      repository.continueWechatLoginWithoutPhone(bindingTicket, this.#inviterCode),
    );
  }

  /** Afterwards nobody is signed in, unless the stored session couldn't be removed: then `logoutError` is why. */
  async logout(departure?: Departure): Promise<void> {
    await this.#changeSession(async (repository) => {
      try {
        await repository.logout(departure);
      } catch (error) {
        if (error instanceof StillSignedInError) {
          this.update({ logoutError: authErrorOf(error.cause) });
          return;
        }
        console.warn('Something was left behind by the sign-out', error);
      }
      this.#setSignedOut(undefined);
    });
    void this.#findCancellation();
  }

  /** Signs out when it succeeds. */
  async changePassword(channel: PasswordChangeChannel, code: string, newPassword: string): Promise<boolean> {
    const changed = await this.#changeSession(async (repository) => {
      await repository.changePassword(channel, code, newPassword);
      this.#setSignedOut(this.state.cancellationStatus);
      return true;
    });
    return changed ?? false;
  }

  /** Holds up nothing else: whoever leaves the page meanwhile may sign out. */
  sendPasswordChangeCode(channel: PasswordChangeChannel): Promise<SendCodeResult | undefined> {
    return this.#attempt((repository) => repository.sendPasswordChangeCode(channel));
  }

  /** The person stays on the page to read the result; `completeAccountCancellationLogout` then signs them out. */
  requestAccountCancellation(): Promise<AccountCancellationResult | undefined> {
    return this.#changeSession(async (repository) => {
      const cancellationStatus = await repository.requestAccountCancellation();
      this.update({ cancellationStatus });
      return cancellationStatus;
    });
  }

  completeAccountCancellationLogout() {
    this.#sessionChanges.begin();
    this.#setSignedOut(this.state.cancellationStatus);
  }

  /** Which ways to sign in the backend offers. Unlike the others it throws its failure. */
  loginProviders(): Promise<LoginProviderAvailability> {
    return this.#repository.loginProviders();
  }

  /** Returns the last failure and removes it, so that one screen shows it. */
  takeError() {
    const { error } = this.state;
    if (error) this.update({ error: undefined });
    return error;
  }

  /** What became of the inviter's code; returned once. */
  takeInvitationNotice() {
    const status = this.#takeNotice('invitationBindingStatus');
    return status === undefined ? undefined : invitationNotice(status);
  }

  /** Whether an earlier cancellation of the account couldn't be carried out; returned once. */
  takeLoginCancellationBlocked() {
    return this.#takeNotice('cancellationBlocked') ?? false;
  }

  /** Whether signing in revoked a pending cancellation; returned once. */
  takeLoginCancellationRevoked() {
    return this.#takeNotice('cancellationRevoked') ?? false;
  }

  async #restore() {
    const { ref } = this;
    const isLatest = this.#sessionChanges.begin();
    const mayPublish = () => ref.alive && isLatest();
    const { session: held } = this.state;
    this.update({ error: undefined, status: held ? this.state.status : 'initializing' });
    try {
      const restored = await this.#repository.restoreSession();
      if (!mayPublish()) return;
      if (restored) {
        const session = held?.accountId === restored.accountId ? held : restored;
        this.state = { status: 'authenticated', isBusy: this.state.isBusy, session };
        return;
      }
      const cancellationStatus = await this.#repository.recoverAccountCancellation();
      if (mayPublish()) {
        this.state = { status: 'unauthenticated', isBusy: this.state.isBusy, cancellationStatus };
      }
    } catch (error) {
      if (mayPublish()) {
        this.update({ error: authErrorOf(error), status: held ? 'authenticated' : 'recoveryFailed' });
      }
    }
  }

  /** The account may have been closed though no answer came: whoever signs in again takes that back, and must know. */
  async #findCancellation() {
    if (this.state.status !== 'unauthenticated') return;
    const isLatest = this.#sessionChanges.begin();
    const cancellationStatus = await this.#repository.recoverAccountCancellation().catch(() => undefined);
    if (cancellationStatus && isLatest()) this.update({ cancellationStatus });
  }

  async #signIn(request: (repository: AuthRepository) => Promise<CustomerSession>): Promise<boolean> {
    const session = await this.#changeSession(async (repository) => {
      const session = await request(repository);
      this.#setSignedIn(session);
      return session;
    });
    return session !== undefined;
  }

  #setSignedIn(session: CustomerSession) {
    this.#notices = session;
    this.ref.notifier(loginInviterCodeProvider).setCode('');
    this.update({ status: 'authenticated', session, cancellationStatus: undefined });
  }

  #setSignedOut(cancellationStatus: AccountCancellationResult | undefined) {
    this.state = { status: 'unauthenticated', isBusy: false, cancellationStatus };
  }

  /** An action that overtakes a restore which is still running. */
  #changeSession<T>(action: (repository: AuthRepository) => Promise<T>): Promise<T | undefined> {
    return this.#runAction((repository) => {
      this.#sessionChanges.begin();
      return action(repository);
    });
  }

  async #runAction<T>(action: (repository: AuthRepository) => Promise<T>): Promise<T | undefined> {
    if (this.state.isBusy) return undefined;
    this.update({ isBusy: true, error: undefined, logoutError: undefined });
    const result = await this.#attempt(action);
    this.update({ isBusy: false });
    return result;
  }

  async #attempt<T>(action: (repository: AuthRepository) => Promise<T>): Promise<T | undefined> {
    try {
      return await action(this.#repository);
    } catch (error) {
      this.update({ error: authErrorOf(error) });
      return undefined;
    }
  }

  #takeNotice<K extends keyof SignInNotices>(key: K) {
    const notice = this.#notices[key];
    this.#notices = { ...this.#notices, [key]: undefined };
    return notice;
  }

  /** Binding a phone number always sends the code, an empty one too; the other ways leave that one out. */
  get #inviterCode() {
    return this.ref.read(loginInviterCodeProvider);
  }

  get #inviterCodeIfAny() {
    return this.#inviterCode || undefined;
  }

  get #repository() {
    return this.ref.read(authRepositoryProvider);
  }
}

export const authProvider = notifier('auth', () => new AuthController(), { keep: true });

function authErrorOf(error: unknown): AuthError {
  return { code: codeOf(error), message: errorText(error) };
}

function codeOf(error: unknown) {
  if (error instanceof ApiException) return error.error.code;
  return error instanceof ApiConnectionException ? 'NETWORK_ERROR' : 'UNKNOWN_ERROR';
}
