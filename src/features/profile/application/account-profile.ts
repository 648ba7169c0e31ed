import { accountProfileRepositoryProvider } from '#api/endpoints.ts';
import { asyncProvider, command, lane, type Ref } from '#runtime/providers/index.ts';
import { refreshAfterAbsence } from '#shared/application/refresh-after-absence.ts';
import { isSaved, savedNow } from '#shared/application/touched.ts';
import { type AccountProfileFields, editableFieldsOf, isPending } from '../domain/account-profile-fields.ts';

/** The signed-in person's profile. Nobody tells of a verdict on a new name or picture, so whoever comes back to the app asks. */
export const accountProfileProvider = asyncProvider('accountProfile', (ref) => {
  refreshAfterAbsence(ref);
  return ref.watch(accountProfileRepositoryProvider).getProfile();
});

/** One change of the profile at a time. */
export const accountProfileChanges = lane('accountProfileChanges');

const changesProfile = {
  lane: accountProfileChanges,
  renew: (ref: Ref) => ref.refresh(accountProfileProvider),
};

const currentProfile = (ref: Ref) => ref.read(accountProfileRepositoryProvider).getProfile();

/** Returns the saved profile, in which a new name waits for its review. */
export const saveAccountProfile = command('saveAccountProfile', {
  ...changesProfile,
  async send(ref, touched: Partial<AccountProfileFields>) {
    const saved = editableFieldsOf(await savedNow(() => currentProfile(ref)));
    return ref.read(accountProfileRepositoryProvider).updateProfile({ ...saved, ...touched });
  },
  async find(ref, touched) {
    const profile = await currentProfile(ref);
    return isSaved(editableFieldsOf(profile), touched) ? profile : undefined;
  },
  tellsElsewhere: '个人资料可能未保存，请返回查看',
});

/** Sends the picture at this path to its review. While another one waits there, none may be sent. */
export const uploadAvatar = command('uploadAvatar', {
  ...changesProfile,
  send: (ref, path: string) => ref.read(accountProfileRepositoryProvider).uploadAvatar(path),
  async find(ref) {
    const profile = await currentProfile(ref);
    return isPending(profile.avatarChange) ? profile : undefined;
  },
  tellsElsewhere: '新头像可能未提交，请返回查看',
  overtaken: '之前选择的头像已提交审核，这张未提交',
});
