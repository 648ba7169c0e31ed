import type { WorkerProfile } from '#features/profile/domain/worker-profile.ts';

/** What a reviewer says about this part of the application. Nothing unless it is to be corrected. */
export function correctionOf(
  profile: WorkerProfile | undefined,
  part: 'certification' | 'receiving',
): { readonly note: string | undefined } | undefined {
  const { stage, correctionTarget, rejectionReason } = profile ?? {};
  const canCorrect = stage === 'approved' || stage === 'needsChanges';
  const isAskedFor = correctionTarget === part || correctionTarget === 'both';
  return canCorrect && isAskedFor ? { note: rejectionReason?.trim() } : undefined;
}
