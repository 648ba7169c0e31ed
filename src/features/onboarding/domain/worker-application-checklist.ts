/*
 * Works out from the loaded profile and onboarding data whether an application can be submitted,
 * and what to say if it can't. The papers are judged by workerCertificationRequirements; the basic
 * fields and the receiving account are looked at here. The result holds either an error or the
 * input to submit, so a caller can take the presence of one as the absence of the other.
 */
import type {
  WorkerApplicationCorrectionTarget,
  WorkerProfile,
} from '#features/profile/domain/worker-profile.ts';
import type { WorkerProfileData } from '#features/profile/domain/worker-profile-data.ts';
import type { WorkerApplicationInput } from '#features/profile/domain/worker-profile-fields.ts';
import { workerCertificationRequirements } from './worker-certification-requirements.ts';

/** What an application still lacks before it can be submitted. */
export interface WorkerApplicationChecklist {
  readonly basicComplete: boolean;
  readonly requiredCertificationCount: number;
  readonly uploadedRequiredCount: number;
  readonly certificationComplete: boolean;
  readonly receivingDetailsReady: boolean;
  /** What a reviewer has sent back. */
  readonly correctionTarget: WorkerApplicationCorrectionTarget | undefined;
  /** What keeps it from being submitted: the first thing to do about it. */
  readonly submissionError: string | undefined;
  /** What is submitted, once nothing keeps it back. */
  readonly submission: WorkerApplicationInput | undefined;
}

export function workerApplicationChecklist(data: WorkerProfileData): WorkerApplicationChecklist {
  const { profile, onboarding } = data;
  const { requiredTypes, missingRequiredNames, complete } = workerCertificationRequirements(data);
  // A name of blanks alone is missing, while zero years of experience is not: only undefined
  // counts there.
  const missingBasicFields = [
    ...(profile.displayName?.trim() ? [] : ['昵称']),
    ...(profile.yearsExperience === undefined ? ['从业经验'] : []),
  ];
  const receivingDetailsReady = onboarding.receivingAccount.detailsReadyForReview;

  // The first gap wins. An empty list of required types has to be caught by itself, since it
  // leaves no names missing and would otherwise pass for complete papers.
  const submissionError = () => {
    if (missingBasicFields.length > 0) return `基本信息还缺：${missingBasicFields.join('、')}`;
    if (requiredTypes.length === 0) return '证件信息配置加载失败，请刷新后重试';
    if (missingRequiredNames.length > 0) return `证件信息还缺：${missingRequiredNames.join('、')}`;
    return receivingDetailsReady ? undefined : '请先填写结算账户、联系方式和经营地址';
  };
  const error = submissionError();
  // With two required types and one of them there, the counts are 2 and 1.
  return {
    basicComplete: missingBasicFields.length === 0,
    requiredCertificationCount: requiredTypes.length,
    uploadedRequiredCount: requiredTypes.length - missingRequiredNames.length,
    certificationComplete: complete,
    receivingDetailsReady,
    correctionTarget: profile.stage === 'needsChanges' ? profile.correctionTarget : undefined,
    submissionError: error,
    submission: error === undefined ? submissionOf(profile) : undefined,
  };
}

function submissionOf({
  displayName,
  yearsExperience,
  introduction = '',
  heightCm,
  weightKg,
}: WorkerProfile) {
  // Without an error both are set already; the check narrows their types for the result.
  if (displayName === undefined || yearsExperience === undefined) return undefined;
  return { displayName, yearsExperience, introduction, heightCm, weightKg };
}
