import type {
  WorkerApplicationCorrectionTarget,
  WorkerProfile,
} from '#features/profile/domain/worker-profile.ts';

type ApplicationPart = 'certification' | 'receiving';

/** Whether a reviewer asks for a correction of this part. */
export const mustCorrect = (target: WorkerApplicationCorrectionTarget | undefined, part: ApplicationPart) =>
  target === part || target === 'both';

/** What a reviewer says about this part of the application. Nothing unless it is to be corrected. */
export function correctionOf(
  profile: WorkerProfile | undefined,
  part: ApplicationPart,
): { readonly note: string | undefined } | undefined {
  const { stage, correctionTarget, rejectionReason } = profile ?? {};
  const canCorrect = stage === 'approved' || stage === 'needsChanges';
  return canCorrect && mustCorrect(correctionTarget, part) ? { note: rejectionReason?.trim() } : undefined;
}
