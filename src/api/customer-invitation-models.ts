import { DataFormatException } from './client/errors.ts';
import {
  anyAsText,
  boolean,
  dropped,
  list,
  looseTimestamp,
  type ModelOf,
  mapped,
  oneOf,
  optional,
  record,
  text,
  timestamp,
  wholeNumber,
  withDefault,
} from './json/index.ts';

const CustomerInvitationItemModel = record({
  id: dropped(anyAsText),
  inviteeDisplayName: dropped(text),
  invitedAt: dropped(timestamp),
  completed: dropped(boolean),
  rewarded: dropped(boolean),
});

const CustomerInvitationRewardModel = record({
  id: dropped(anyAsText),
  role: dropped(text),
  couponTemplateName: dropped(text),
  createdAt: dropped(timestamp),
});

/** The customer's own code, and that the rest of the answer is in order. */
export const CustomerInvitationSummaryModel = record({
  inviteCode: text,
  invitedCount: dropped(wholeNumber),
  completedCount: dropped(wholeNumber),
  rewardedCount: dropped(wholeNumber),
  invitations: dropped(withDefault(list(CustomerInvitationItemModel), [])),
  rewards: dropped(withDefault(list(CustomerInvitationRewardModel), [])),
});
export type CustomerInvitationSummaryModel = ModelOf<typeof CustomerInvitationSummaryModel>;

/** Whether the customer can still name who invited them. */
const inviterBindingEligibility = oneOf({
  CAN_BIND: 'canBind',
  ALREADY_BOUND: 'alreadyBound',
  HAS_ORDERS: 'hasOrders',
  NOT_ELIGIBLE: 'notEligible',
});
export type InviterBindingEligibility = ModelOf<typeof inviterBindingEligibility>;

export const InviterBindingInfo = mapped(
  record({
    status: inviterBindingEligibility,
    inviter: optional(
      record({
        displayName: optional(text),
        avatarUrl: optional(text),
        invitedAt: optional(looseTimestamp),
      }),
    ),
  }),
  ({ status, inviter }) => ({ eligibility: status, ...inviter }),
);
export type InviterBindingInfo = ModelOf<typeof InviterBindingInfo>;

/** Who owns an invitation code. Only the status `CAN_BIND` lets the customer take this person as inviter. */
export const InviterBindingPreview = mapped(
  record({
    status: text,
    inviter: optional(record({ displayName: optional(text), avatarUrl: optional(text) })),
  }),
  ({ status, inviter }) => {
    if (status === 'CAN_BIND' && !inviter) throw new DataFormatException('inviter: Expected an object');
    return { status, ...inviter };
  },
);
export type InviterBindingPreview = ModelOf<typeof InviterBindingPreview>;
