import { workerProfileRepositoryProvider } from '#api/endpoints.ts';
import type { WorkerCommitmentVideoModel, WorkerOnboardingModel } from '#api/worker-onboarding-models.ts';
import type { WorkerProfileModel } from '#api/worker-profile-models.ts';
import { CoalescedRuns } from '#runtime/async/coalesced-runs.ts';
import { LatestOnly } from '#runtime/async/latest-only.ts';
import {
  AsyncNotifier,
  AsyncValue,
  asyncProvider,
  family,
  lane,
  notifier,
  provider,
} from '#runtime/providers/index.ts';
import { workerProfileFrom } from '../domain/worker-profile.ts';
import { type WorkerProfileData, workerProfileData } from '../domain/worker-profile-data.ts';

interface ChangeAnswer {
  readonly profile?: WorkerProfileModel | undefined;
  readonly onboarding?: WorkerOnboardingModel | undefined;
  readonly commitmentVideo?: WorkerCommitmentVideoModel | undefined;
}

/**
 * Whatever changes the technician's profile or application, one after another: each is answered with all of it as it
 * then is. Screens read from it whether they have to wait.
 */
export const workerProfileChanges = lane('workerProfileChanges');

/** The signed-in technician's profile and onboarding. What changes them are commands, which show their answers here. */
export class WorkerProfileController extends AsyncNotifier<WorkerProfileData> {
  readonly #refreshing = new CoalescedRuns();
  #isUpToDate = true;
  /** An answer overtakes the refresh that runs: it may have read what was then changed. */
  readonly #refreshes = new LatestOnly();
  /** Asked for during a change: one refresh after it serves all who asked. */
  #isRefreshDue = false;

  override build() {
    this.ref.listen(workerProfileChanges(), (change) => {
      if (!change && this.#isRefreshDue) void this.refreshQuietly();
    });
    return this.#load();
  }

  /**
   * Loads again without showing it: a failure keeps the old data. Returns false after one. What is asked for during a
   * change is loaded when that has ended, and nobody waits for it.
   */
  async refreshQuietly(): Promise<boolean> {
    this.#isRefreshDue = this.ref.read(workerProfileChanges()) !== undefined;
    if (!this.#isRefreshDue) await this.#reload();
    return this.#isRefreshDue || this.#isUpToDate;
  }

  /** Shows at once what a change was answered with. Without an answer the backend is asked. */
  async take({ profile, onboarding, commitmentVideo }: ChangeAnswer): Promise<void> {
    const { value, loading } = this.state;
    const isAnswered = value && (profile || onboarding || commitmentVideo);
    if (isAnswered) {
      this.#refreshes.cancel();
      const data = workerProfileData(profile ? workerProfileFrom(profile) : value.profile, {
        ...(onboarding ?? value.onboarding),
        // Some answers leave it out, which says nothing about it.
        alipayReceiving: onboarding?.alipayReceiving ?? value.onboarding.alipayReceiving,
        ...(commitmentVideo && { commitmentVideo }),
      });
      this.state = loading ? this.state.withValue(data) : AsyncValue.of(data);
    }
    // That load may have begun before the change.
    if (loading) await this.ref.refresh(workerProfileProvider);
    else if (!isAnswered) await this.#reload();
  }

  async #load() {
    const repository = this.ref.read(workerProfileRepositoryProvider);
    const profile = workerProfileFrom(await repository.getProfile());
    return workerProfileData(profile, await repository.getOnboarding());
  }

  #reload() {
    return this.#refreshing.run(() => this.#refresh());
  }

  async #refresh() {
    // That load may have begun before the change that is to be seen.
    while (this.state.loading && this.ref.alive) {
      await this.ref.outcome(workerProfileProvider).catch(() => undefined);
    }
    const { ref } = this;
    if (!ref.alive) return;
    this.#isRefreshDue = false;
    const isLatest = this.#refreshes.begin();
    const result = await this.#load().then(AsyncValue.of, AsyncValue.failed<WorkerProfileData>);
    if (!ref.alive) return;
    if (!isLatest()) void this.refreshQuietly();
    else {
      this.#isUpToDate = result.hasValue;
      if (result.hasValue) this.state = result;
    }
  }
}

export const workerProfileProvider = notifier('workerProfile', () => new WorkerProfileController());

/** The picture of one uploaded document, by its id. Documents are private: they have no address to show them by. */
export const workerCertificationDocumentProvider = family((id: string) =>
  asyncProvider('workerCertificationDocument', (ref) =>
    ref.watch(workerProfileRepositoryProvider).downloadCertificationDocument(id),
  ),
);

/** Calls the listener whenever the technician's application may have changed, until the returned function is called. */
type WorkerOnboardingChanges = (listener: () => void) => () => void;

export const workerOnboardingChangesProvider = provider<WorkerOnboardingChanges>(
  'workerOnboardingChanges',
  () => () => () => {},
  { keep: true },
);
