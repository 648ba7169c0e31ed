import {
  boolean,
  checked,
  type ModelOf,
  mapped,
  optional,
  pageOf,
  record,
  text,
  timestamp,
  wholeNumber,
  withDefault,
} from './json/index.ts';

export const BlockedAccountModel = mapped(
  record({
    account: record({
      id: text,
      displayName: withDefault(text, '澜栖汇用户'),
      avatarUrl: optional(text),
      isWorker: checked(optional(boolean)),
    }),
    blockedAt: timestamp,
  }),
  ({ account, blockedAt }) => ({ ...account, blockedAt }),
);
export type BlockedAccountModel = ModelOf<typeof BlockedAccountModel>;

export const BlockedAccountPageModel = pageOf(
  BlockedAccountModel,
  record({ page: checked(wholeNumber), pageSize: checked(wholeNumber), total: checked(wholeNumber) }),
);
export type BlockedAccountPageModel = ModelOf<typeof BlockedAccountPageModel>;

/** Which of the signed-in account and another one has blocked the other. */
export const AccountBlockRelationshipModel = record({
  blockedByMe: withDefault(boolean, false),
  blockedMe: withDefault(boolean, false),
  interactionBlocked: checked(optional(boolean)),
});
export type AccountBlockRelationshipModel = ModelOf<typeof AccountBlockRelationshipModel>;
