import type { AccountProfileModel, AccountProfileUpdate } from '#api/account-profile-models.ts';
import { StateError } from '#core/errors/state-error.ts';
import { AsyncNotifier, AsyncValue, notifier } from '#runtime/providers/index.ts';
import {
  type AccountProfileRepository,
  accountProfileRepositoryProvider,
} from '../domain/account-profile-repository.ts';
import { BusyFlag } from './busy-flag.ts';

/** The signed-in person's profile. One change of it runs at a time; a failure is thrown. */
export class AccountProfileController extends AsyncNotifier<AccountProfileModel> {
  override build() {
    return this.ref.watch(accountProfileRepositoryProvider).getProfile();
  }

  /** Returns the saved profile, in which a new name waits for its review. */
  updateProfile(update: AccountProfileUpdate) {
    return this.save((repository) => repository.updateProfile(update));
  }

  uploadAvatar(path: string) {
    return this.save((repository) => repository.uploadAvatar(path));
  }

  private async save(request: (repository: AccountProfileRepository) => Promise<AccountProfileModel>) {
    const { ref } = this;
    const busy = ref.notifier(accountProfileBusyProvider);
    if (busy.state) throw new StateError('正在保存资料，请稍后重试');
    const release = ref.hold();
    return busy
      .run(async () => {
        const saved = await request(ref.read(accountProfileRepositoryProvider));
        const mayBringOldOne = this.state.loading;
        this.state = AsyncValue.of(saved);
        if (mayBringOldOne) ref.invalidate(accountProfileProvider);
        return saved;
      })
      .finally(release);
  }
}

export const accountProfileProvider = notifier('accountProfile', () => new AccountProfileController());

/** A change of the profile is being saved: another one would be refused. */
export const accountProfileBusyProvider = notifier('accountProfileBusy', () => new BusyFlag());
