import {
  boolean,
  dropped,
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
      isWorker: dropped(optional(boolean)),
    }),
    blockedAt: timestamp,
  }),
  ({ account, blockedAt }) => ({ ...account, blockedAt }),
);
export type BlockedAccountModel = ModelOf<typeof BlockedAccountModel>;

export const BlockedAccountPageModel = pageOf(
  BlockedAccountModel,
  record({ page: dropped(wholeNumber), pageSize: dropped(wholeNumber), total: dropped(wholeNumber) }),
);
export type BlockedAccountPageModel = ModelOf<typeof BlockedAccountPageModel>;

/** Which of the signed-in account and another one has blocked the other. */
export const AccountBlockRelationshipModel = record({
  blockedByMe: withDefault(boolean, false),
  blockedMe: withDefault(boolean, false),
  interactionBlocked: dropped(optional(boolean)),
});
export type AccountBlockRelationshipModel = ModelOf<typeof AccountBlockRelationshipModel>;
