import type { PasswordChangeChannel } from '#api/auth-api.ts';
import type {
  AccountCancellationEligibility,
  AccountCancellationResult,
  LoginProviderAvailability,
  SendCodeResult,
} from '#api/auth-models.ts';
import { LatestOnly } from '#runtime/async/latest-only.ts';
import { SingleFlight } from '#runtime/async/single-flight.ts';
import { Notifier, notifier } from '#runtime/providers/index.ts';
import {
  type AuthRepository,
  authRepositoryProvider,
  StillSignedInError,
} from '../domain/auth-repository.ts';
import type { CustomerSession } from '../domain/customer-session.ts';
import type { SocialLoginOutcome } from '../domain/social-login.ts';
import { type AuthState, authErrorOf } from './auth-state.ts';
import { invitationNotice } from './invitation-notice.ts';
import { loginInviterCodeProvider } from './login-invitation-controller.ts';

type SignInNews = Partial<Omit<CustomerSession, 'accountId'>>;

/**
 * The one place that knows whether somebody is signed in, and through which every sign-in and sign-out goes.
 *
 * One action runs at a time: while `isBusy`, others return at once and change nothing. An action never throws; its
 * failure is the state's `error`, and its result says that it failed.
 */
export class AuthController extends Notifier<AuthState> {
  private readonly restoring = new SingleFlight<void>();
  /** Whoever signs in or out while the stored session is being restored has the last word. */
  private readonly sessionChanges = new LatestOnly();
  /** What the last sign-in had to say, until a screen takes it. */
  private news: SignInNews = {};

  override build(): AuthState {
    queueMicrotask(() => this.restoreSession());
    return { status: 'initializing', isBusy: false };
  }

  /** Runs by itself at the start, and again when the person asks for it after a failure. */
  async restoreSession(): Promise<void> {
    if (!this.state.isBusy) await this.restoring.run(() => this.restore());
  }

  sendCode(phone: string): Promise<SendCodeResult | undefined> {
    return this.act((repository) => repository.sendCode(phone));
  }

  login(phone: string, code: string): Promise<boolean> {
    return this.signIn((repository) => repository.login(phone, code, this.inviterCodeIfAny));
  }

  loginWithPassword(phone: string, password: string): Promise<boolean> {
    return this.signIn((repository) => repository.loginWithPassword(phone, password, this.inviterCodeIfAny));
  }

  loginWithCarrierToken(token: string): Promise<boolean> {
    return this.signIn((repository) => repository.loginWithCarrierToken(token, this.inviterCodeIfAny));
  }

  /** The person is signed in only if the outcome says so; else a phone number may be bound with its ticket. */
  loginWithWechat(code: string): Promise<SocialLoginOutcome | undefined> {
    return this.changeSession(async (repository) => {
      const outcome = await repository.loginWithWechat(code, this.inviterCodeIfAny);
      if (outcome.kind === 'authenticated') this.enter(outcome.session);
      return outcome;
    });
  }

  bindSocialLoginPhone(bindingTicket: string, code: string, phone: string): Promise<boolean> {
    return this.signIn((repository) =>
      repository.bindSocialLoginPhone(bindingTicket, phone, code, this.inviterCode),
    );
  }

  bindSocialLoginCarrierPhone(bindingTicket: string, token: string): Promise<boolean> {
    return this.signIn((repository) =>
      repository.bindSocialLoginCarrierPhone(bindingTicket, token, this.inviterCode),
    );
  }

  continueWechatLoginWithoutPhone(bindingTicket: string): Promise<boolean> {
    return this.signIn((repository) =>
      repository.continueWechatLoginWithoutPhone(bindingTicket, this.inviterCode),
    );
  }

  /** Afterwards nobody is signed in, unless the stored session couldn't be removed: then `logoutError` says why. */
  async logout(): Promise<void> {
    await this.changeSession(async (repository) => {
      try {
        await repository.logout();
      } catch (error) {
        if (error instanceof StillSignedInError) {
          this.publish({ logoutError: authErrorOf(error.cause) });
          return;
        }
        console.warn('Something was left behind by the sign-out', error);
      }
      this.leave(undefined);
    });
  }

  /** Signs out when it succeeds. */
  async changePassword(channel: PasswordChangeChannel, code: string, newPassword: string): Promise<boolean> {
    const changed = await this.changeSession(async (repository) => {
      await repository.changePassword(channel, code, newPassword);
      this.leave(this.state.cancellationStatus);
      return true;
    });
    return changed ?? false;
  }

  sendPasswordChangeCode(channel: PasswordChangeChannel): Promise<SendCodeResult | undefined> {
    return this.act((repository) => repository.sendPasswordChangeCode(channel));
  }

  accountCancellationEligibility(): Promise<AccountCancellationEligibility | undefined> {
    return this.act((repository) => repository.accountCancellationEligibility());
  }

  /** Leaves the person where they are to read the result; `completeAccountCancellationLogout` ends it. */
  requestAccountCancellation(): Promise<AccountCancellationResult | undefined> {
    return this.changeSession(async (repository) => {
      const cancellationStatus = await repository.requestAccountCancellation();
      this.publish({ cancellationStatus });
      return cancellationStatus;
    });
  }

  completeAccountCancellationLogout() {
    this.sessionChanges.begin();
    this.leave(this.state.cancellationStatus);
  }

  /** Which ways to sign in the backend offers. Unlike the others it throws its failure. */
  loginProviders(): Promise<LoginProviderAvailability> {
    return this.repository.loginProviders();
  }

  /** The last failure, for one screen to tell. */
  takeError() {
    const { error } = this.state;
    if (error) this.publish({ error: undefined });
    return error;
  }

  /** What became of the inviter's code, to be told once. */
  takeInvitationNotice() {
    const status = this.takeNews('invitationBindingStatus');
    return status === undefined ? undefined : invitationNotice(status);
  }

  /** Whether an earlier cancellation of the account couldn't be carried out, to be told once. */
  takeLoginCancellationBlocked() {
    return this.takeNews('cancellationBlocked') ?? false;
  }

  /** Whether signing in took a pending cancellation back, to be told once. */
  takeLoginCancellationRevoked() {
    return this.takeNews('cancellationRevoked') ?? false;
  }

  private async restore() {
    const { ref } = this;
    const isLatest = this.sessionChanges.begin();
    const mayPublish = () => ref.alive && isLatest();
    const { session: held } = this.state;
    this.publish({ error: undefined, status: held ? this.state.status : 'initializing' });
    try {
      const restored = await this.repository.restoreSession();
      if (!mayPublish()) return;
      if (restored) {
        const session = held?.accountId === restored.accountId ? held : restored;
        this.state = { status: 'authenticated', isBusy: this.state.isBusy, session };
        return;
      }
      const cancellationStatus = await this.repository.recoverAccountCancellation();
      if (mayPublish()) {
        this.state = { status: 'unauthenticated', isBusy: this.state.isBusy, cancellationStatus };
      }
    } catch (error) {
      if (mayPublish()) {
        this.publish({ error: authErrorOf(error), status: held ? 'authenticated' : 'recoveryFailed' });
      }
    }
  }

  private async signIn(request: (repository: AuthRepository) => Promise<CustomerSession>): Promise<boolean> {
    const session = await this.changeSession(async (repository) => {
      const session = await request(repository);
      this.enter(session);
      return session;
    });
    return session !== undefined;
  }

  private enter(session: CustomerSession) {
    this.news = session;
    this.ref.notifier(loginInviterCodeProvider).setCode('');
    this.publish({ status: 'authenticated', session, cancellationStatus: undefined });
  }

  private leave(cancellationStatus: AccountCancellationResult | undefined) {
    this.state = { status: 'unauthenticated', isBusy: false, cancellationStatus };
  }

  /** An action after which a restore that still runs has nothing to say any more. */
  private changeSession<T>(action: (repository: AuthRepository) => Promise<T>): Promise<T | undefined> {
    return this.act((repository) => {
      this.sessionChanges.begin();
      return action(repository);
    });
  }

  private async act<T>(action: (repository: AuthRepository) => Promise<T>): Promise<T | undefined> {
    if (this.state.isBusy) return undefined;
    this.publish({ isBusy: true, error: undefined, logoutError: undefined });
    try {
      return await action(this.repository);
    } catch (error) {
      this.publish({ error: authErrorOf(error) });
      return undefined;
    } finally {
      this.publish({ isBusy: false });
    }
  }

  private takeNews<K extends keyof SignInNews>(key: K) {
    const news = this.news[key];
    this.news = { ...this.news, [key]: undefined };
    return news;
  }

  private publish(change: Partial<AuthState>) {
    this.state = { ...this.state, ...change };
  }

  /** Binding a phone number always sends the code, an empty one too; the other ways leave that one out. */
  private get inviterCode() {
    return this.ref.read(loginInviterCodeProvider);
  }

  private get inviterCodeIfAny() {
    return this.inviterCode || undefined;
  }

  private get repository() {
    return this.ref.read(authRepositoryProvider);
  }
}

export const authProvider = notifier('auth', () => new AuthController(), { keep: true });
