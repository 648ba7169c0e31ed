/*
 * Chooses what a merchant sees on the way to receiving money through WeChat, from the profile data
 * and the confirmation state. The checks run from the furthest stage back: already authorized,
 * then not yet ready for WeChat, then the next action that the state names. Only the last of these
 * can lead to a QR code, which is decoded from the state's code. Nothing here generates or
 * refreshes a code; a button or a page around it has to do that.
 */
import { useMemo } from 'react';
import {
  receivingRequirementMessage,
  type WorkerProfileData,
} from '#features/profile/domain/worker-profile-data.ts';
import { lookupTable } from '#runtime/lookup-table.ts';
import { decodeWechatCode, type ReceivingConfirmationState } from '../domain/receiving-confirmation-state.ts';
import { CommitmentCard } from './commitment-card.tsx';
import { ConfirmationCode } from './confirmation-code.tsx';
import { CorrectionRequest } from './correction-request.tsx';
import {
  CorvaneReceivingConfirmation,
  CorvaneReceivingQrFrame,
  CorvaneReceivingSuccess,
} from './corvane-receiving-design.tsx';
import { NextButton, OpeningStatusCard } from './opening-status-card.tsx';

/**
 * Heading and message by nextAction. An action without an entry falls back to usualConfirmation,
 * so an unforeseen one still gets a usable text.
 */
const confirmationTexts = lookupTable<readonly [title: string, message: string]>({
  CONFIRM_CONTACT: ['微信开户意愿确认', '请使用营业执照上法人/经营者本人的微信扫码确认。'],
  CONFIRM_LEGAL_PERSON: ['经营者身份与开户意愿确认', '请使用营业执照上法人/经营者本人的微信扫码确认。'],
  AUTHORIZE_MERCHANT: ['核实收款商户号', '请由商家管理员使用微信扫码，确认收款商户号。'],
  AUTHORIZE_EXISTING_MERCHANT: ['继续开通微信商户收款', '请使用营业执照上法人/经营者本人的微信扫码确认。'],
  WAIT_FOR_REVIEW: ['微信正在审核或处理', '申请已提交，当前无需扫码。请稍后刷新开通状态。'],
});
const usualConfirmation = [
  '微信商户收款确认',
  '请按微信页面提示完成开户意愿确认及收款商户号核实，完成后返回 App 刷新开通状态。',
] as const;

interface WechatReceivingStatusProps {
  data: WorkerProfileData;
  state: ReceivingConfirmationState;
  onShowAlipay: () => void;
}

/** How far the account and its confirmation with WeChat are; the code, while one has to be scanned. */
export function WechatReceivingStatus({ data, state, onShowAlipay }: WechatReceivingStatusProps) {
  // Being authorized isn't enough to move on: while the commitment step is still closed, the
  // success panel shows the requirement message and offers the way to Alipay.
  if (state.authorized) {
    if (data.canEnterCommitmentStep) return <CommitmentCard state={state} />;
    return (
      <CorvaneReceivingSuccess title="微信商户收款已开通" message={receivingRequirementMessage(data)}>
        <NextButton label="开通支付宝商户收款" onPressed={onShowAlipay} />
      </CorvaneReceivingSuccess>
    );
  }
  if (!state.readyForWechat) return <OpeningProgress data={data} state={state} />;
  const [heading, message] = confirmationTexts[state.nextAction] ?? usualConfirmation;
  // This and the next branch must return before the code is drawn, or the merchant would be asked
  // to scan while the matter lies with WeChat or the platform.
  if (state.nextAction === 'WAIT_FOR_REVIEW') {
    return <OpeningStatusCard icon="hourglass" title={heading} message={message} />;
  }
  if (state.nextAction === 'PLATFORM_ASSISTANCE') {
    return (
      <OpeningStatusCard
        icon="info"
        tone="warning"
        title="微信认证需要平台协助"
        message="开户确认申请暂不可继续，请联系平台核对。已在微信完成认证的，可查询最新结果。"
      />
    );
  }
  return (
    <CorvaneReceivingConfirmation title={heading} message={message}>
      <WechatCode code={state.wechatCode} isCreated={state.confirmationCreated} />
    </CorvaneReceivingConfirmation>
  );
}

function WechatCode({ code, isCreated }: { code: string; isCreated: boolean }) {
  // Decodes again when the code changes, not at each render. Without a picture a text takes its
  // place.
  const picture = useMemo(() => decodeWechatCode(code), [code]);
  if (picture) {
    return (
      <CorvaneReceivingQrFrame canSave>
        {/* Another code is another component, or its menu would save the one before. */}
        <ConfirmationCode key={code} picture={picture} wallet="微信" testId="wechatConfirmationQrCode" />
      </CorvaneReceivingQrFrame>
    );
  }
  // Used only when there is no code. A code that is there but gives no picture gets the failure
  // text, whatever isCreated says.
  const reason = isCreated ? '认证码生成中，请稍后刷新。' : '点击下方按钮生成微信认证码。';
  return (
    <CorvaneReceivingQrFrame canSave={false}>
      {code ? '认证码加载失败，请刷新后重试。' : reason}
    </CorvaneReceivingQrFrame>
  );
}

/** Before WeChat can be confirmed: the bank opens the account, or wants something corrected. */
function OpeningProgress({ data, state }: Pick<WechatReceivingStatusProps, 'data' | 'state'>) {
  const { correctionTarget, rejectionReason } = data.profile;
  // A wanted correction goes before the failure, because here the merchant can act, while the
  // failure card only tells them to wait for the platform.
  if (correctionTarget) return <CorrectionRequest target={correctionTarget} reason={rejectionReason} />;
  if (state.hasWorkflowFailure) {
    return (
      <OpeningStatusCard
        icon="info"
        tone="warning"
        title="收款账户开通未完成"
        message="平台正在核对失败原因；需要修改资料时，此处会显示具体要求。"
      />
    );
  }
  return state.waitingForWechatOpening ? (
    <OpeningStatusCard
      icon="hourglass"
      title="等待平台开通微信收款"
      message="收款账户已开户，待平台开通微信商户收款后，此处会显示认证进度。"
    />
  ) : (
    <OpeningStatusCard
      icon="hourglass"
      title="收款账户正在开通"
      message="平台正在处理收款开通申请，完成后即可进行微信商户收款认证。"
    />
  );
}
