/*
 * Shows how far the technician's WeChat and Alipay accounts have come and lets the person ask for
 * the latest state. The page decides which channel is on display and tells the status hook, which
 * reports whether a query is running or has failed. The profile supplies the data; each channel
 * derives its state from the onboarding part and sends its requests through one shared action.
 * That action keeps a press from starting a second query beside a running one.
 */
import { useState } from 'react';
import { errorText } from '#core/errors/error-text.ts';
import {
  receivingRequirementMessage,
  type WorkerProfileData,
} from '#features/profile/domain/worker-profile-data.ts';
import { workerProfileChanges, workerProfileProvider } from '#features/profile/providers.ts';
import { useProviders, useValue } from '#runtime/providers/index.ts';
import { CorvaneAppBar } from '#shared/ui/bars/corvane-app-bar.tsx';
import { CorvanePage } from '#shared/ui/bars/corvane-page.tsx';
import { useAction } from '#shared/ui/buttons/use-action.ts';
import { CorvaneRefresh } from '#shared/ui/lists/corvane-refresh.tsx';
import { CorvaneErrorState } from '#shared/ui/states/corvane-error-state.tsx';
import { CorvaneProgress } from '#shared/ui/states/corvane-progress.tsx';
import { CorvaneText } from '#shared/ui/text/corvane-text.tsx';
import { CorvaneToast } from '#shared/ui/toast/corvane-toast.ts';
import { failureToast } from '#shared/ui/toast/failure-toast.ts';
import {
  applyForWechatConfirmation,
  askAlipay,
  refreshWechatConfirmation,
} from '../application/application-changes.ts';
import { useReceivingStatus } from '../application/use-receiving-status.ts';
import { receivingConfirmationState } from '../domain/receiving-confirmation-state.ts';
import { AlipayReceivingCard } from './alipay-receiving-card.tsx';
import stage from './application-stage.module.css';
import { CommitmentButton } from './commitment-card.tsx';
import { CorrectionRequest } from './correction-request.tsx';
import { CorvaneReceivingAction, CorvaneReceivingChannelGroup } from './corvane-receiving-design.tsx';
import { WechatReceivingStatus } from './wechat-receiving-status.tsx';
import { WorkerOnboardingAppBar } from './worker-onboarding-app-bar.tsx';
import styles from './worker-wechat-confirmation-page.module.css';

const title = '开通支付商户';

/** Follows the accounts through which a technician receives money, until the required wallets are confirmed. */
export function WorkerWechatConfirmationPage({ asOnboardingStage = false }: { asOnboardingStage?: boolean }) {
  const providers = useProviders();
  const profile = useValue(workerProfileProvider);
  // Undefined until the person picks a channel, which is different from false, the choice of
  // WeChat.
  const [chosenAlipay, setChosenAlipay] = useState<boolean>();
  // A choice wins over the profile, and `??` lets false count as one. With the requirement ALIPAY
  // and no choice, Alipay is shown; once the person picks WeChat, false holds even though the
  // requirement is unchanged. Before the profile is there, WeChat is shown.
  const showsAlipay = chosenAlipay ?? profile.value?.onboarding.receivingRequirement === 'ALIPAY';
  const { hasFailed, isQuerying, refresh } = useReceivingStatus(showsAlipay);
  // Undefined without a profile, and the channel group then shows both wallets as not open.
  const state = profile.value && receivingConfirmationState(profile.value.onboarding);
  // The line about a failed refresh appears only above a profile that is still shown. Without one,
  // the error branch further down tells of the failure in full.
  return (
    <CorvanePage
      appBar={asOnboardingStage ? <WorkerOnboardingAppBar title={title} /> : <CorvaneAppBar title={title} />}
      backgroundColor="surface"
      scrollsInside
      className={styles.page}
    >
      <CorvaneRefresh onRefresh={refresh} className={stage.content}>
        <CorvaneReceivingChannelGroup
          showsAlipay={showsAlipay}
          isWechatOpen={state?.authorized ?? false}
          isAlipayOpen={state?.alipay.authorized ?? false}
          onChanged={setChosenAlipay}
        />
        {hasFailed && profile.hasValue && (
          <CorvaneText as="p" color="error" className={styles.failure}>
            开通状态自动刷新失败，请检查网络或手动刷新
          </CorvaneText>
        )}
        {profile.match({
          // The WeChat side can send the person to Alipay. That counts as a choice, so it holds
          // against the requirement in the profile.
          value: (data) =>
            showsAlipay ? (
              <AlipayChannel data={data} isQuerying={isQuerying} />
            ) : (
              <WechatChannel data={data} isQuerying={isQuerying} onShowAlipay={() => setChosenAlipay(true)} />
            ),
          error: (error) => (
            <CorvaneErrorState
              title="收款状态加载失败"
              message={errorText(error)}
              actionLabel="重新加载"
              onAction={() => providers.reset(workerProfileProvider)}
            />
          ),
          loading: () => <CorvaneProgress />,
        })}
      </CorvaneRefresh>
    </CorvanePage>
  );
}

interface ChannelProps {
  data: WorkerProfileData;
  /** The wallet is being asked already, because the person has come back. */
  isQuerying: boolean;
}

function AlipayChannel({ data, isQuerying }: ChannelProps) {
  const providers = useProviders();
  const { sync, isBusy } = useSync(isQuerying);
  const state = receivingConfirmationState(data.onboarding);
  const { enabled, authorized } = state.alipay;
  const { correctionTarget, rejectionReason } = data.profile;
  // A request for corrections is shown only while WeChat is neither confirmed nor ready to be.
  const isAccountOpen = state.authorized || state.readyForWechat;
  // Where Alipay isn't enabled there is no wallet to ask, so the same button just loads the
  // profile again.
  const refresh = (): Promise<unknown> =>
    enabled ? askAlipay(providers, state.alipay) : providers.refresh(workerProfileProvider);
  // The refresh button goes once Alipay is authorized. The way to the promise appears when that
  // step may be entered and goes when the promise is approved, while the requirement text stays.
  return (
    <>
      {correctionTarget && !isAccountOpen && (
        <CorrectionRequest target={correctionTarget} reason={rejectionReason} />
      )}
      <AlipayReceivingCard state={state.alipay} />
      {!authorized && (
        <CorvaneReceivingAction
          label="刷新开通状态"
          icon="sync"
          isBusy={isBusy}
          onPressed={() => sync(refresh)}
        />
      )}
      <Requirement data={data} />
      {data.canEnterCommitmentStep && state.commitmentStatus !== 'APPROVED' && (
        <CommitmentButton status={state.commitmentStatus} />
      )}
    </>
  );
}

function WechatChannel({ data, isQuerying, onShowAlipay }: ChannelProps & { onShowAlipay: () => void }) {
  const providers = useProviders();
  const { sync, isBusy } = useSync(isQuerying);
  const state = receivingConfirmationState(data.onboarding);
  // The next action in the state decides which request a press sends: CREATE_APPLICATION applies,
  // anything else refreshes.
  const canApply = state.nextAction === 'CREATE_APPLICATION';
  // Neither a code nor a confirmation exists yet. This chooses only the label and the icon; the
  // request itself follows `canApply`.
  const isFirst = !state.wechatCode && !state.confirmationCreated;
  const ask = canApply ? applyForWechatConfirmation : refreshWechatConfirmation;
  return (
    <>
      <WechatReceivingStatus data={data} state={state} onShowAlipay={onShowAlipay} />
      <Requirement data={data} />
      {state.readyForWechat && !state.authorized && (
        <CorvaneReceivingAction
          label={isFirst ? '生成微信认证码' : '刷新开通状态'}
          icon={isFirst ? 'qrCode' : 'sync'}
          isBusy={isBusy}
          onPressed={() => sync(() => ask(providers, undefined))}
        />
      )}
    </>
  );
}

/** Asks the wallet when the person wants it, and says that something may have changed. */
function useSync(isQuerying: boolean) {
  const isChanging = useValue(workerProfileChanges()) !== undefined;
  const { run, isBusy } = useAction(async (ask: () => Promise<unknown>) => {
    // A query is running already, so the press gets a note instead of a second request.
    if (isQuerying) return CorvaneToast.info('正在查询开通状态，请稍候');
    await ask();
    // The text promises no particular outcome, because the answer of `ask` isn't looked at here.
    // The new state shows in the channel itself.
    return { success: '结果已更新，请查看当前办理状态' };
  }, failureToast('查询失败'));
  // Busy during its own run and during other profile changes, but not while the automatic query
  // alone is running. With `isChanging` and `isQuerying` both true and no run of its own, the
  // result is false, so a press still gets through to the note above.
  return {
    sync: (ask: () => Promise<unknown>) => void run(ask),
    isBusy: isBusy || (isChanging && !isQuerying),
  };
}

/** Once the wallets suffice: what the platform asks for. */
const Requirement = ({ data }: { data: WorkerProfileData }) =>
  data.canEnterCommitmentStep && (
    <CorvaneText as="p" variant="secondary" className={styles.requirement}>
      {receivingRequirementMessage(data)}
    </CorvaneText>
  );
