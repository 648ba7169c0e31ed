import type { WorkerProfileModel } from '#api/worker-profile-models.ts';
import { StateError } from '#core/errors/state-error.ts';
import { LatestOnly } from '#runtime/async/latest-only.ts';
import { SingleFlight } from '#runtime/async/single-flight.ts';
import { AsyncNotifier, AsyncValue, notifier } from '#runtime/providers/index.ts';
import { workerProfileFrom } from '../domain/worker-profile.ts';
import { type WorkerProfileData, workerProfileData } from '../domain/worker-profile-data.ts';
import type { WorkerApplicationInput } from '../domain/worker-profile-fields.ts';
import {
  type WorkerProfileRepository,
  workerProfileRepositoryProvider,
} from '../domain/worker-profile-repository.ts';
import { BusyFlag } from './busy-flag.ts';

type Onboarding = WorkerProfileData['onboarding'];

/**
 * The signed-in technician's profile and onboarding, and the one place through which both are saved.
 *
 * One save runs at a time: others are refused. Nothing is thrown: after a failure a save returns `false`, a read or an
 * upload `undefined`, and `lastError` is the reason.
 */
export class WorkerProfileController extends AsyncNotifier<WorkerProfileData> {
  /** Missing when an operation was refused because another one runs. */
  lastError: unknown;
  private readonly refreshing = new SingleFlight<void>();
  private refreshWanted = false;
  /** A save overtakes the refresh that runs: it may have read what the save then changed. */
  private readonly refreshes = new LatestOnly();

  override build() {
    return this.load();
  }

  /** Reloads, and shows that it does. */
  async reload(): Promise<void> {
    if (this.isSaving) await this.refreshQuietly();
    // A failure is part of the state.
    else await this.ref.refresh(workerProfileProvider).catch(() => undefined);
  }

  /** Reloads in the background: a failure keeps the old data. During a save it waits until that has ended. */
  refreshQuietly(): Promise<void> {
    this.refreshWanted = true;
    return this.refreshing.run(async () => {
      while (this.refreshWanted && !this.isSaving && this.ref.alive) await this.refresh();
    });
  }

  submit(application: WorkerApplicationInput) {
    return this.saveProfile((repository) => repository.submit(application));
  }

  saveDraft(application: WorkerApplicationInput) {
    return this.saveProfile((repository) => repository.saveDraft(application));
  }

  submitPublicProfileChange(change: object) {
    return this.saveProfile(async (repository) => {
      await repository.submitPublicProfileChange(change);
      return repository.getProfile();
    });
  }

  uploadAvatarChange(path: string) {
    return this.saveProfile(async (repository) => {
      await repository.uploadAvatarChange(path);
      return repository.getProfile();
    });
  }

  /** Requests the merchant's confirmation, or its current state. */
  syncWechatConfirmation(apply: boolean) {
    return this.saveOnboarding((repository) => repository.syncWechatConfirmation(apply));
  }

  syncAlipayConfirmation() {
    return this.saveOnboarding((repository) => repository.syncAlipayConfirmation());
  }

  uploadCertificationDocument(typeCode: string, path: string) {
    return this.saveOnboarding((repository) => repository.uploadCertificationDocument(typeCode, path));
  }

  deleteCertificationDocument(id: string) {
    return this.saveOnboarding((repository) => repository.deleteCertificationDocument(id));
  }

  saveReceivingDetails(details: object) {
    return this.saveOnboarding((repository) => repository.saveReceivingDetails(details));
  }

  saveReceivingDraft(draft: object) {
    return this.saveOnboarding((repository) => repository.saveReceivingDraft(draft));
  }

  /** Needs no loaded profile, and goes on when its page is closed. */
  async uploadCommitmentVideo(path: string, durationSeconds: number) {
    if (this.isSaving) {
      this.lastError = new StateError('正在提交资料，请稍后重试');
      return undefined;
    }
    return this.save(
      async (repository) => {
        const video = await repository.uploadCommitmentVideo(durationSeconds, path);
        if (video.status === 'REJECTED') throw new StateError('这段视频已被退回，请重新录制');
        if (video.status === 'PENDING_REVIEW' || video.status === 'APPROVED') return video;
        throw new StateError('未收到视频审核状态，请刷新确认');
      },
      ({ profile, onboarding }, commitmentVideo) =>
        workerProfileData(profile, { ...onboarding, commitmentVideo }),
    );
  }

  downloadCertificationDocument(id: string) {
    return this.attempt((repository) => repository.downloadCertificationDocument(id));
  }

  getCommitmentVideo() {
    return this.attempt((repository) => repository.getCommitmentVideo());
  }

  getReceivingDetails() {
    return this.attempt((repository) => repository.getReceivingDetails());
  }

  private async load() {
    const { repository } = this;
    const profile = workerProfileFrom(await repository.getProfile());
    return workerProfileData(profile, await repository.getOnboarding());
  }

  private async refresh() {
    if (this.state.loading) {
      // That load may have begun before the change that is to be seen.
      await this.ref.outcome(workerProfileProvider).catch((error) => {
        this.lastError = error;
      });
      return;
    }
    this.refreshWanted = false;
    const { ref } = this;
    const isLatest = this.refreshes.begin();
    const result = await this.load().then(AsyncValue.of, AsyncValue.failed<WorkerProfileData>);
    if (!ref.alive) return;
    if (!isLatest()) this.refreshWanted = true;
    else {
      this.lastError = result.error;
      if (result.hasValue) this.state = result;
    }
  }

  private saveProfile(request: (repository: WorkerProfileRepository) => Promise<WorkerProfileModel>) {
    return this.saveLoaded(request, ({ onboarding }, profile) =>
      workerProfileData(workerProfileFrom(profile), onboarding),
    );
  }

  private saveOnboarding(request: (repository: WorkerProfileRepository) => Promise<Onboarding>) {
    return this.saveLoaded(request, ({ profile, onboarding: { alipayReceiving } }, saved) =>
      workerProfileData(profile, { ...saved, alipayReceiving: saved.alipayReceiving ?? alipayReceiving }),
    );
  }

  private async saveLoaded<Answer>(
    request: (repository: WorkerProfileRepository) => Promise<Answer>,
    apply: (data: WorkerProfileData, answer: Answer) => WorkerProfileData,
  ): Promise<boolean> {
    if (this.isSaving || this.state.loading || !this.state.hasValue) {
      this.lastError = undefined;
      return false;
    }
    return (await this.save(request, apply)) !== undefined;
  }

  private async save<Answer>(
    request: (repository: WorkerProfileRepository) => Promise<Answer>,
    apply: (data: WorkerProfileData, answer: Answer) => WorkerProfileData,
  ): Promise<Answer | undefined> {
    const { ref } = this;
    const release = ref.hold();
    this.refreshes.cancel();
    try {
      return await ref.notifier(workerProfileBusyProvider).run(async () => {
        const answer = await this.attempt(request);
        if (answer === undefined) return undefined;
        const { value, loading } = this.state;
        if (ref.alive && value && !loading) this.state = AsyncValue.of(apply(value, answer));
        else this.refreshWanted = true;
        return answer;
      });
    } finally {
      if (this.refreshWanted) void this.refreshQuietly();
      release();
    }
  }

  private async attempt<Answer>(request: (repository: WorkerProfileRepository) => Promise<Answer>) {
    this.lastError = undefined;
    try {
      return await request(this.repository);
    } catch (error) {
      this.lastError = error;
      return undefined;
    }
  }

  private get isSaving() {
    return this.ref.read(workerProfileBusyProvider);
  }

  private get repository() {
    return this.ref.read(workerProfileRepositoryProvider);
  }
}

export const workerProfileProvider = notifier('workerProfile', () => new WorkerProfileController());

/** A save or an upload of the technician's profile runs: others would be refused. */
export const workerProfileBusyProvider = notifier('workerProfileBusy', () => new BusyFlag());
