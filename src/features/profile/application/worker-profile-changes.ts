import { workerProfileRepositoryProvider } from '#api/endpoints.ts';
import { command, type Ref } from '#runtime/providers/index.ts';
import { savedNow } from '#shared/application/touched.ts';
import { workerProfileFrom } from '../domain/worker-profile.ts';
import {
  publicProfileChangeFrom,
  publicProfileFields,
  type WorkerProfileFields,
} from '../domain/worker-profile-fields.ts';
import { workerProfileChanges, workerProfileProvider } from './worker-profile-controller.ts';

const refresh = (ref: Ref) => ref.notifier(workerProfileProvider).take({});

/** The new picture waits for its review; a later one takes its place. */
export const uploadWorkerAvatar = command('uploadWorkerAvatar', {
  lane: workerProfileChanges,
  send: (ref, path: string) => ref.read(workerProfileRepositoryProvider).uploadAvatarChange(path),
  find: 'again',
  tellsElsewhere: '新头像可能未提交，请返回查看',
  renew: refresh,
});

interface PublicProfileChange {
  readonly touched: Partial<WorkerProfileFields>;
  /** The whole form, if it was submitted before. */
  readonly submitted?: WorkerProfileFields | undefined;
}

/** So do new public details. */
export const submitPublicProfileChange = command('submitPublicProfileChange', {
  lane: workerProfileChanges,
  async send(ref, { touched, submitted }: PublicProfileChange) {
    const repository = ref.read(workerProfileRepositoryProvider);
    const profile = await savedNow(() => repository.getProfile());
    const saved = publicProfileFields(workerProfileFrom(profile), submitted);
    const proposedDetails = publicProfileChangeFrom({ ...saved, ...touched });
    await repository.submitPublicProfileChange(proposedDetails);
    return { ...profile, proposedDetails };
  },
  find: 'again',
  tellsElsewhere: '公开资料可能未提交，请返回查看',
  async renew(ref, _, profile) {
    // It shows also if the backend can't be asked how the review stands.
    if (profile) await ref.notifier(workerProfileProvider).take({ profile });
    await refresh(ref);
  },
});
