import type { AuthorizedRunner } from '#core/session/authorized-access-token.ts';
import { loadOnce } from '#runtime/async/load-once.ts';
import type { AccessToken } from './endpoint.ts';

/** The operations of an endpoint whose code loads with the first call. */
export type Deferred<Api> = Pick<Api, OperationsOf<Api>>;

/**
 * The operations of an endpoint that belong to an account, as the signed-in person calls them: without a token.
 *
 * ```ts
 * SignedIn<CustomerAddressesApi>  // { list(): Promise<…>; remove(addressId: string): Promise<…>; … }
 * ```
 */
export type SignedIn<Api> = {
  // Over all keys of the endpoint, so that editors find an operation behind its call.
  readonly [Name in keyof Api as TakesToken<Api[Name]> extends true ? Name : never]: WithoutToken<Api[Name]>;
};

type OperationsOf<Api> = {
  [Name in keyof Api]: Api[Name] extends (...parts: never) => Promise<unknown> ? Name : never;
}[keyof Api];

// A text that isn't a token would take one too, so it is the parameter that has to accept every token.
type TakesToken<Operation> = Operation extends (token: infer First, ...rest: never) => unknown
  ? unknown extends First
    ? false
    : AccessToken extends First
      ? true
      : false
  : false;

type WithoutToken<Operation> = Operation extends (token: AccessToken, ...rest: infer Rest) => infer Result
  ? (...rest: Rest) => Result
  : never;

/** Makes an endpoint without loading its code yet. */
export function deferredEndpoint<Api>(load: () => Promise<Api>): Deferred<Api> {
  const loaded = loadOnce(load);
  return callsOf(async (name, parts) => call(await loaded(), name, parts)) as Deferred<Api>;
}

/** The same for one whose operations belong to an account: each runs as a call of whoever is signed in by then. */
export function signedInEndpoint<Api>(load: () => Promise<Api>, authorized: AuthorizedRunner): SignedIn<Api> {
  const loaded = loadOnce(load);
  // Only within the call: while the code loads, somebody else may sign in.
  return callsOf((name, parts) =>
    authorized(async (token) => call(await loaded(), name, [token, ...parts])),
  ) as SignedIn<Api>;
}

/**
 * The same operations, some of them in another form. What `changes` leaves out is passed on. Use its result as the
 * repository's type: editors then lead from a call to the form that is called.
 */
export function refine<Api extends object, Changes extends object>(
  api: Api,
  changes: Changes,
): Omit<Api, keyof Changes> & Changes {
  return Object.setPrototypeOf(changes, api);
}

/** An object that passes the call of any operation on. */
function callsOf(pass: (name: string, parts: readonly unknown[]) => Promise<unknown>) {
  return new Proxy(
    {},
    {
      // An await asks whatever it gets for `then`.
      get: (_, name) =>
        typeof name === 'string' && name !== 'then'
          ? (...parts: readonly unknown[]) => pass(name, parts)
          : undefined,
    },
  );
}

const call = <Api>(api: Api, name: string, parts: readonly unknown[]) =>
  (api as Record<string, (...parts: readonly unknown[]) => Promise<unknown>>)[name]?.(
    ...parts,
  ) as Promise<unknown>;
