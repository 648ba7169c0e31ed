import { randomUUID } from 'node:crypto';

export interface Tokens {
  readonly accessToken: string;
  readonly refreshToken: string;
  readonly expiresIn: number;
}

/**
 * Which tokens are good. A refresh token works once. Whoever repeats a request with the same id never got its
 * answer, and gets the same one again. A refresh token names its account, so people stay signed in when the
 * backend starts again.
 */
export class TokenBook {
  lifetimeSeconds = 7200;
  readonly #now: () => Date;
  readonly #access = new Map<string, { refreshToken: string; goodUntil: number }>();
  readonly #used = new Map<string, { requestId?: string; answer?: Tokens }>();

  constructor(now: () => Date) {
    this.#now = now;
  }

  issue(accountId: string): Tokens {
    const accessToken = randomUUID();
    const refreshToken = `${accountId}.${randomUUID()}`;
    const goodUntil = this.#now().getTime() + this.lifetimeSeconds * 1000;
    this.#access.set(accessToken, { refreshToken, goodUntil });
    return { accessToken, refreshToken, expiresIn: this.lifetimeSeconds };
  }

  refresh(refreshToken: string, requestId?: string): Tokens | undefined {
    const earlier = this.#used.get(refreshToken);
    if (earlier) return requestId && earlier.requestId === requestId ? earlier.answer : undefined;
    const answer = this.issue(accountIdIn(refreshToken));
    this.#used.set(refreshToken, { requestId, answer });
    return answer;
  }

  accountId(accessToken: string): string | undefined {
    const entry = this.#access.get(accessToken);
    return entry && entry.goodUntil > this.#now().getTime() ? accountIdIn(entry.refreshToken) : undefined;
  }

  /** Lets all access tokens run out; their refresh tokens stay good. */
  expireAccess() {
    for (const entry of this.#access.values()) entry.goodUntil = 0;
  }

  endSignIn(accessToken: string) {
    const entry = this.#access.get(accessToken);
    if (entry) this.#used.set(entry.refreshToken, {});
    this.#access.delete(accessToken);
  }

  /** On every device. */
  endSignInsOf(accountId: string) {
    for (const [accessToken, { refreshToken }] of this.#access) {
      if (accountIdIn(refreshToken) === accountId) this.endSignIn(accessToken);
    }
  }
}

export const accountIdIn = (refreshToken: string) => refreshToken.split('.')[0] ?? '';
