import { workerProfileRepositoryProvider } from '#api/endpoints.ts';
import { command, type Ref } from '#runtime/providers/index.ts';
import { savedNow } from '#shared/application/touched.ts';
import { workerProfileFrom } from '../domain/worker-profile.ts';
import {
  publicProfileChangeFrom,
  type WorkerProfileFields,
  workerProfileFields,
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

/** So do new public details. */
export const submitPublicProfileChange = command('submitPublicProfileChange', {
  lane: workerProfileChanges,
  async send(ref, touched: Partial<WorkerProfileFields>) {
    const repository = ref.read(workerProfileRepositoryProvider);
    const saved = workerProfileFields(workerProfileFrom(await savedNow(() => repository.getProfile())), true);
    await repository.submitPublicProfileChange(publicProfileChangeFrom({ ...saved, ...touched }));
  },
  find: 'again',
  tellsElsewhere: '公开资料可能未提交，请返回查看',
  renew: refresh,
});
