import { SessionChangedException } from '#api/client/errors.ts';

/** Runs an action that needs a signed-in person. */
export type AuthorizedRunner = <T>(action: (token: AuthorizedAccessToken) => Promise<T>) => Promise<T>;

/**
 * The access token of one signed-in call. All requests of the call are passed this object, not its text. So they
 * belong together: when the token is rejected, the outermost call renews it and is repeated once as a whole.
 */
export class AuthorizedAccessToken {
  /** Runs a part of the call, with the freshest token. */
  readonly authorized: AuthorizedRunner;
  /** Private, so that no log of this object shows it. */
  readonly #value: string;

  constructor(value: string, authorized: AuthorizedRunner) {
    this.#value = value;
    this.authorized = authorized;
  }

  get value() {
    return this.#value;
  }
}

/** The same for one account only: what somebody has written is never sent in the name of the next person. */
export const authorizedAs =
  (
    accountId: string,
    authorized: AuthorizedRunner,
    signedInId: () => Promise<string | undefined>,
  ): AuthorizedRunner =>
  (action) =>
    authorized(async (token) => {
      if ((await signedInId()) !== accountId) throw new SessionChangedException();
      return action(token);
    });
