/**
 * The access token of one signed-in call. Whatever the call asks of the backend gets this object handed on,
 * not its text: so all of it belongs together, and a rejected token is refreshed and tried again once, by the
 * outermost call.
 */
export interface AuthorizedAccessToken {
  readonly value: string;
  /** Runs a part of the call with the freshest token. */
  readonly authorized: AuthorizedRunner;
}

/** Runs an action that needs a signed-in person. */
export type AuthorizedRunner = <T>(action: (token: AuthorizedAccessToken) => Promise<T>) => Promise<T>;
