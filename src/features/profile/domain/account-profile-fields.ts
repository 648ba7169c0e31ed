import type { AccountProfileModel, AccountProfileUpdate } from '#api/account-profile-models.ts';
import { dateText } from '#shared/format/dates.ts';

/** What a person can edit about themselves. `null` is an empty field. */
export type AccountProfileFields = AccountProfileUpdate;

export const isPending = (change: AccountProfileModel['avatarChange']) => change?.status === 'PENDING';

/** What an edit starts from: a name that still waits for its review is the one to go on with. */
export function editableFieldsOf(profile: AccountProfileModel): AccountProfileFields {
  const { displayNameChange, displayName, gender, birthday } = profile;
  const name = isPending(displayNameChange) ? displayNameChange?.proposedDisplayName : displayName;
  return {
    displayName: asName(name),
    gender: gender === 'FEMALE' || gender === 'MALE' ? gender : null,
    birthday: birthday && localDay(birthday) ? birthday : null,
  };
}

const asName = (text: string | null | undefined) => text?.trim() || null;

/** What somebody has touched, as it is compared and sent: a name without the blanks around it. */
export const asSent = ({ displayName, ...others }: Partial<AccountProfileFields>) =>
  displayName === undefined ? others : { ...others, displayName: asName(displayName) };

/** Local midnight of a calendar date; undefined for a date that doesn't exist. */
export function localDay(date: string): Date | undefined {
  const [year = 0, month = 0, day = 0] = date.split('-').map(Number);
  const midnight = new Date(0);
  midnight.setHours(0, 0, 0, 0);
  midnight.setFullYear(year, month - 1, day);
  return dateText(midnight) === date ? midnight : undefined;
}
