import type { WorkerOnboardingModel } from '#api/worker-onboarding-models.ts';
import type { WorkerProfile } from './worker-profile.ts';

/** Everything between a technician's application and their first order, and the gates on that way. */
export interface WorkerProfileData {
  readonly profile: WorkerProfile;
  readonly onboarding: WorkerOnboardingModel;
  readonly wechatReceivingReady: boolean;
  readonly alipayReceivingReady: boolean;
  /** Money can reach the technician in the ways that the platform asks for. */
  readonly requiredReceivingReady: boolean;
  /** The safety-commitment video may be recorded. */
  readonly canEnterCommitmentStep: boolean;
  /** The technician may work. */
  readonly canEnterWorkbench: boolean;
}

export function workerProfileData(
  profile: WorkerProfile,
  onboarding: WorkerOnboardingModel,
): WorkerProfileData {
  const { receivingAccount, alipayReceiving, commitmentVideo } = onboarding;
  const wechatReceivingReady =
    receivingAccount.overallStatus === 'READY' &&
    receivingAccount.wechatConfirmationStatus === 'SUCCEEDED' &&
    receivingAccount.wechatConfirmationResult === 'AUTHORIZED';
  const alipayReceivingReady =
    alipayReceiving?.reportStatus === 'SUCCEEDED' && alipayReceiving.confirmation.authorized;
  const readyByRequirement = {
    WECHAT: wechatReceivingReady,
    ALIPAY: alipayReceivingReady,
    ANY: wechatReceivingReady || alipayReceivingReady,
    BOTH: wechatReceivingReady && alipayReceivingReady,
  };
  const requiredReceivingReady =
    onboarding.receivingChannelsReady ?? readyByRequirement[onboarding.receivingRequirement];
  const canEnterCommitmentStep = profile.stage === 'approved' && requiredReceivingReady;
  return {
    profile,
    onboarding,
    wechatReceivingReady,
    alipayReceivingReady,
    requiredReceivingReady,
    canEnterCommitmentStep,
    canEnterWorkbench: canEnterCommitmentStep && commitmentVideo.status === 'APPROVED',
  };
}

const receivingRequirementMessages = {
  WECHAT: '按平台要求，完成微信商户收款认证后才可上线接单。',
  ALIPAY: '按平台要求，完成支付宝商户收款认证后才可上线接单。',
  ANY: '微信或支付宝商户收款完成任意一项认证，即满足接单收款要求。',
  BOTH: '微信和支付宝商户收款均需完成认证，才可上线接单。',
};

export const receivingRequirementMessage = ({ onboarding }: WorkerProfileData) =>
  receivingRequirementMessages[onboarding.receivingRequirement];
