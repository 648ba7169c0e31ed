import type { WorkerApplicationCorrectionTarget } from '#features/profile/domain/worker-profile.ts';

type ApplicationPart = 'certification' | 'receiving';

/** Whether a reviewer asks for a correction of this part. */
export const mustCorrect = (target: WorkerApplicationCorrectionTarget | undefined, part: ApplicationPart) =>
  target === part || target === 'both';
