import { type ModelOf, optional, record, text } from './json/index.ts';

/** A new name or picture on its way through the review. */
export const AccountProfileChangeModel = record({
  id: text,
  /** `PENDING` while it waits. */
  status: text,
  proposedDisplayName: optional(text),
  rejectionReason: optional(text),
});
export type AccountProfileChangeModel = ModelOf<typeof AccountProfileChangeModel>;

export const AccountProfileModel = record({
  id: text,
  displayName: optional(text),
  avatarUrl: optional(text),
  /** `FEMALE` or `MALE`. */
  gender: optional(text),
  /** A calendar date: `yyyy-MM-dd`. */
  birthday: optional(text),
  phone: optional(text),
  avatarChange: optional(AccountProfileChangeModel),
  displayNameChange: optional(AccountProfileChangeModel),
});
export type AccountProfileModel = ModelOf<typeof AccountProfileModel>;

/** What a person may say about themselves. `null` takes a value back. */
export interface AccountProfileUpdate {
  readonly displayName: string | null;
  readonly gender: string | null;
  readonly birthday: string | null;
}
