/*
 * Shows one of three cards for the Alipay confirmation, depending on the state it is given:
 * success once authorized, a code to scan while there is a link, and a plain status card
 * otherwise. Heading and message are chosen separately from the same state, and both put
 * authorized first and not enabled second. The picture of the code is loaded by link in a
 * component of its own, so nothing is fetched while there is no link.
 */
import type { ReactNode } from 'react';
import { useValue } from '#runtime/providers/index.ts';
import { CorvaneCircularProgress } from '#shared/ui/states/corvane-circular-progress.tsx';
import { alipayConfirmationQrProvider } from '../data/alipay-confirmation-qr-service.ts';
import type { AlipayReceivingState } from '../domain/receiving-confirmation-state.ts';
import { ConfirmationCode } from './confirmation-code.tsx';
import {
  CorvaneReceivingConfirmation,
  CorvaneReceivingQrFrame,
  CorvaneReceivingSuccess,
} from './corvane-receiving-design.tsx';
import { OpeningStatusCard } from './opening-status-card.tsx';

/** How far the confirmation with Alipay is; its code, while one has to be scanned. */
export function AlipayReceivingCard({ state }: { state: AlipayReceivingState }) {
  const { authorized, enabled, reported, codeLink, canApply, error } = state;
  const heading = () => {
    if (authorized) return '支付宝商户收款已开通';
    if (!enabled) return '支付宝商户收款暂未开放';
    return reported ? '支付宝商家认证' : '支付宝商户收款待开通';
  };
  // The order is the priority: an error takes the place of the scanning hint even when there is a
  // link.
  const message = () => {
    if (authorized) return '已完成支付宝商户收款认证。';
    if (!enabled) return '开放后将使用已提交的入驻资料，无需重复填写。';
    if (error) return error;
    if (codeLink) return '请使用营业执照上法人/经营者本人的支付宝扫码确认。';
    if (canApply) return '等待平台发起商户认证，请稍后刷新开通状态。';
    return reported
      ? '认证申请正在处理，请稍后刷新开通状态。'
      : '使用已审核的入驻资料办理开通，无需重复填写。';
  };
  if (authorized) return <CorvaneReceivingSuccess title={heading()} message={message()} />;
  if (!codeLink) return <OpeningStatusCard icon="banknote" title={heading()} message={message()} />;
  // The key mounts the code anew for another link, so no picture of the former one is kept in its
  // state.
  return (
    <CorvaneReceivingConfirmation title={heading()} message={message()}>
      <AlipayCode key={codeLink} link={codeLink} />
    </CorvaneReceivingConfirmation>
  );
}

function AlipayCode({ link }: { link: string }) {
  const code = useValue(alipayConfirmationQrProvider(link));
  // Saving is offered only once there is a picture; the error text and the spinner can't be saved.
  return (
    <CorvaneReceivingQrFrame canSave={code.hasValue}>
      {code.match<ReactNode>({
        value: (picture) => (
          <ConfirmationCode picture={picture} wallet="支付宝" testId="alipayConfirmationQrCode" />
        ),
        error: () => '认证码加载失败，请刷新后重试',
        loading: () => <CorvaneCircularProgress />,
      })}
    </CorvaneReceivingQrFrame>
  );
}
