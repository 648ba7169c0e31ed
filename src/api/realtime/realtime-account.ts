import { SessionChangedException, SessionExpiredException } from '#api/client/errors.ts';
import { type StoredAuthSession, sameSession } from '#core/session/stored-auth-session.ts';

/** Where the socket learns who is signed in and what to show the server. */
export interface RealtimeIdentitySources {
  readonly sessionStore: { read(): Promise<StoredAuthSession | undefined> };
  readonly tokenProvider: { getAccessToken(): Promise<string>; refreshAccessToken(): Promise<string> };
  readonly readVersion: () => Promise<{ versionName: string; buildNumber: number } | undefined>;
}

/** What a namespace shows the server when it connects. */
export interface RealtimeCredentials {
  readonly token: string;
  readonly appVersion?: string;
  readonly buildNumber?: number;
}

/** The account that the socket speaks for. It holds on to one sign-in and never speaks for a later one. */
export class RealtimeAccount {
  private readonly accountId: string;
  private readonly sources: RealtimeIdentitySources;
  private signIn: StoredAuthSession | undefined;

  constructor(accountId: string, sources: RealtimeIdentitySources) {
    this.accountId = accountId;
    this.sources = sources;
  }

  async credentials(): Promise<RealtimeCredentials> {
    await this.requireSignIn();
    const token = await this.sources.tokenProvider.getAccessToken();
    const version = await this.sources.readVersion().catch(() => undefined);
    await this.requireSignIn();
    return { token, ...(version && { appVersion: version.versionName, buildNumber: version.buildNumber }) };
  }

  async renewToken(rejected: () => string | undefined) {
    const { tokenProvider } = this.sources;
    await this.requireSignIn();
    if ((await tokenProvider.getAccessToken()) === rejected()) await tokenProvider.refreshAccessToken();
    await this.requireSignIn();
  }

  private async requireSignIn() {
    const stored = await this.sources.sessionStore.read();
    if (!stored) throw new SessionExpiredException();
    if (stored.accountId === this.accountId) this.signIn ??= stored;
    if (!this.signIn || !sameSession(stored, this.signIn)) throw new SessionChangedException();
  }
}
