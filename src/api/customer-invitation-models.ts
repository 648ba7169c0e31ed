import { DataFormatException } from './client/errors.ts';
import {
  anyAsText,
  boolean,
  checked,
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
  id: checked(anyAsText),
  inviteeDisplayName: checked(text),
  invitedAt: checked(timestamp),
  completed: checked(boolean),
  rewarded: checked(boolean),
});

const CustomerInvitationRewardModel = record({
  id: checked(anyAsText),
  role: checked(text),
  couponTemplateName: checked(text),
  createdAt: checked(timestamp),
});

/** The customer's own code, and that the rest of the answer is in order. */
export const CustomerInvitationSummaryModel = record({
  inviteCode: text,
  invitedCount: checked(wholeNumber),
  completedCount: checked(wholeNumber),
  rewardedCount: checked(wholeNumber),
  invitations: checked(withDefault(list(CustomerInvitationItemModel), [])),
  rewards: checked(withDefault(list(CustomerInvitationRewardModel), [])),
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
