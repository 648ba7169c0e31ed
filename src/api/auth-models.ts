import {
  dropped,
  integer,
  list,
  type ModelOf,
  optional,
  record,
  text,
  timestamp,
  trueOnlyWhenTrue,
  variants,
  withDefault,
} from './json/index.ts';

/** The ways to sign in that the backend offers now. */
export const LoginProviderAvailability = record({
  carrier: trueOnlyWhenTrue,
  sms: trueOnlyWhenTrue,
  wechat: trueOnlyWhenTrue,
  apple: trueOnlyWhenTrue,
});
export type LoginProviderAvailability = ModelOf<typeof LoginProviderAvailability>;

export const SendCodeResult = record({
  expiresIn: dropped(integer),
  /** Seconds before another code may be asked for. */
  resendAfter: integer,
});
export type SendCodeResult = ModelOf<typeof SendCodeResult>;

export const AuthAccount = record({ id: text, roles: list(text) });
export type AuthAccount = ModelOf<typeof AuthAccount>;

export const AuthTokenResult = record({
  tokenType: dropped(text),
  accessToken: text,
  /** Seconds from now. */
  expiresIn: integer,
  refreshToken: text,
  account: AuthAccount,
  /** An earlier cancellation of the account couldn't be carried out. */
  cancellationBlocked: trueOnlyWhenTrue,
  /** Signing in took a pending cancellation back. */
  cancellationRevoked: trueOnlyWhenTrue,
  /**
   * What became of the inviter's code: `BOUND`, `ALREADY_BOUND`, `HAS_ORDERS`, `SELF_INVITATION`, `INVALID_CODE`,
   * `INVITER_UNAVAILABLE`.
   */
  invitationBinding: optional(record({ status: optional(text) })),
});
export type AuthTokenResult = ModelOf<typeof AuthTokenResult>;

/** A WeChat account without a phone number gets a ticket to bind one with, or to go on without. */
export const SocialLoginApiResult = variants('status', {
  AUTHENTICATED: record({ session: AuthTokenResult }),
  PHONE_BIND_REQUIRED: record({ bindingTicket: text, expiresIn: integer }),
});
export type SocialLoginApiResult = ModelOf<typeof SocialLoginApiResult>;

/** Something that keeps an account from being cancelled. */
export const AccountCancellationBlocker = record({ code: dropped(text), label: text, actionHint: text });
export type AccountCancellationBlocker = ModelOf<typeof AccountCancellationBlocker>;

export const AccountCancellationEligibility = record({
  eligible: trueOnlyWhenTrue,
  blockers: withDefault(list(AccountCancellationBlocker), []),
});
export type AccountCancellationEligibility = ModelOf<typeof AccountCancellationEligibility>;

export const AccountCancellationResult = record({
  requestId: dropped(text),
  /** `PENDING` until its date, then `BLOCKED` or `COMPLETED`. */
  status: text,
  requestedAt: dropped(timestamp),
  scheduledFor: timestamp,
  remainingSeconds: dropped(integer),
  blockers: withDefault(list(AccountCancellationBlocker), []),
});
export type AccountCancellationResult = ModelOf<typeof AccountCancellationResult>;
