import { workerProfileRepositoryProvider } from '#api/endpoints.ts';
import type { WorkerCommitmentVideoModel, WorkerOnboardingModel } from '#api/worker-onboarding-models.ts';
import type { WorkerProfileModel } from '#api/worker-profile-models.ts';
import { LatestOnly } from '#runtime/async/latest-only.ts';
import { SingleFlight } from '#runtime/async/single-flight.ts';
import {
  AsyncNotifier,
  AsyncValue,
  asyncProvider,
  family,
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

/** The signed-in technician's profile and onboarding. What changes them are commands, which show their answers here. */
export class WorkerProfileController extends AsyncNotifier<WorkerProfileData> {
  readonly #refreshing = new SingleFlight<boolean>();
  #isRefreshWanted = false;
  /** An answer overtakes the refresh that runs: it may have read what was then changed. */
  readonly #refreshes = new LatestOnly();

  override build() {
    return this.#load();
  }

  /** Loads again without showing it: a failure keeps the old data. Returns whether they are up to date. */
  refreshQuietly(): Promise<boolean> {
    this.#isRefreshWanted = true;
    return this.#refreshing.run(async () => {
      let isUpToDate = false;
      while (this.#isRefreshWanted && this.ref.alive) isUpToDate = await this.#refresh();
      return isUpToDate;
    });
  }

  /** Shows at once what a change was answered with. Without an answer the backend is asked. */
  async take({ profile, onboarding, commitmentVideo }: ChangeAnswer): Promise<void> {
    const { value, loading } = this.state;
    if (!value || loading || (!profile && !onboarding && !commitmentVideo)) {
      await this.refreshQuietly();
      return;
    }
    this.#refreshes.cancel();
    this.state = AsyncValue.of(
      workerProfileData(profile ? workerProfileFrom(profile) : value.profile, {
        ...(onboarding ?? value.onboarding),
        // Some answers leave it out, which says nothing about it.
        alipayReceiving: onboarding?.alipayReceiving ?? value.onboarding.alipayReceiving,
        ...(commitmentVideo && { commitmentVideo }),
      }),
    );
  }

  async #load() {
    const repository = this.ref.read(workerProfileRepositoryProvider);
    const profile = workerProfileFrom(await repository.getProfile());
    return workerProfileData(profile, await repository.getOnboarding());
  }

  async #refresh(): Promise<boolean> {
    const { ref } = this;
    if (this.state.loading) {
      // That load may have begun before the change that is to be seen.
      await ref.outcome(workerProfileProvider).catch(() => undefined);
      return false;
    }
    this.#isRefreshWanted = false;
    const isLatest = this.#refreshes.begin();
    const result = await this.#load().then(AsyncValue.of, AsyncValue.failed<WorkerProfileData>);
    if (!ref.alive) return false;
    if (!isLatest()) this.#isRefreshWanted = true;
    else if (result.hasValue) this.state = result;
    return result.hasValue;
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
