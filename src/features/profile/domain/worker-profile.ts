import type { WorkerApplicationStatus, WorkerProfileModel } from '#api/worker-profile-models.ts';

/** The state of the application to become a technician. */
export type WorkerApplicationStage = WorkerApplicationStatus;

const correctionTargets = ['certification', 'receiving', 'both'] as const;
/** What the applicant has to correct. */
export type WorkerApplicationCorrectionTarget = (typeof correctionTargets)[number];

/** The signed-in technician's, or applicant's, own profile. */
export type WorkerProfile = ReturnType<typeof workerProfileFrom>;

export function workerProfileFrom({
  applicationStatus,
  correctionTarget,
  avatarReviewRejectionReason,
  publicProfileReviewRejectionReason,
  ...profile
}: WorkerProfileModel) {
  const stage: WorkerApplicationStage = applicationStatus;
  return {
    ...profile,
    stage,
    correctionTarget: correctionTargets.find((target) => target.toUpperCase() === correctionTarget),
    avatarRejectionReason: avatarReviewRejectionReason,
    publicProfileRejectionReason: publicProfileReviewRejectionReason,
  };
}
