/*
 * Leads a technician through opening WeChat and Alipay receiving and, once the profile allows it,
 * on to the commitment video. The page reads the worker profile, derives a confirmation state from
 * its onboarding part and hands the data to the view of one wallet. The cards only render that
 * state: a button sends a request and ignores its answer, so a card changes when the profile
 * provider yields new data. Which wallet is on show is kept by the page, because the channel tabs,
 * the status query and the button after a WeChat success all depend on it.
 */
import { type ReactNode, useMemo, useState } from 'react';
import { errorText } from '#core/errors/error-text.ts';
import { alipayConfirmationQrProvider } from '#core/media/alipay-confirmation-qr-service.ts';
import {
  receivingRequirementMessage,
  type WorkerProfileData,
} from '#features/profile/domain/worker-profile-data.ts';
import { workerProfileChanges, workerProfileProvider } from '#features/profile/providers.ts';
import { useNavigator, useStillHere } from '#runtime/navigation/index.ts';
import { useProviders, useValue } from '#runtime/providers/index.ts';
import { CorvaneAppBar } from '#shared/ui/bars/corvane-app-bar.tsx';
import { CorvanePage } from '#shared/ui/bars/corvane-page.tsx';
import { CorvaneButton } from '#shared/ui/buttons/corvane-button.tsx';
import { useAction } from '#shared/ui/buttons/use-action.ts';
import { CorvaneIcon } from '#shared/ui/icons/corvane-icon.tsx';
import type { IconName } from '#shared/ui/icons/icon-shapes.ts';
import { CorvaneRefresh } from '#shared/ui/lists/corvane-refresh.tsx';
import { CorvaneCircularProgress } from '#shared/ui/states/corvane-circular-progress.tsx';
import { CorvaneErrorState } from '#shared/ui/states/corvane-error-state.tsx';
import { CorvaneProgress } from '#shared/ui/states/corvane-progress.tsx';
import { CorvaneText } from '#shared/ui/text/corvane-text.tsx';
import { thinned } from '#shared/ui/theme/color.ts';
import { CorvaneToast } from '#shared/ui/toast/corvane-toast.ts';
import {
  applyForWechatConfirmation,
  refreshWechatConfirmation,
  syncAlipayConfirmation,
} from '../application/application-changes.ts';
import { useReceivingStatus } from '../application/use-receiving-status.ts';
import {
  type AlipayReceivingState,
  decodeWechatCode,
  type ReceivingConfirmationState,
  receivingConfirmationState,
} from '../domain/receiving-confirmation-state.ts';
import { openCertification, openCommitmentVideo, openReceivingForm } from '../routes.ts';
import { ConfirmationCode } from './confirmation-code.tsx';
import {
  CorvaneReceivingAction,
  CorvaneReceivingChannelGroup,
  CorvaneReceivingConfirmation,
  CorvaneReceivingQrFrame,
  CorvaneReceivingSuccess,
} from './corvane-receiving-design.tsx';
import { WorkerOnboardingAppBar } from './worker-onboarding-app-bar.tsx';
import styles from './worker-wechat-confirmation-page.module.css';

const title = '开通支付商户';

/** Follows the accounts through which a technician receives money, until the required wallets are confirmed. */
export function WorkerWechatConfirmationPage({ asOnboardingStage = false }: { asOnboardingStage?: boolean }) {
  const providers = useProviders();
  const profile = useValue(workerProfileProvider);
  // Undefined until the person picks a wallet, which lets the default follow a profile that loads
  // later. A pick wins from then on, even `false`: with a requirement of 'ALIPAY' and a choice of
  // `false`, `??` keeps `false` and WeChat is shown.
  const [chosenAlipay, setChosenAlipay] = useState<boolean>();
  const showsAlipay = chosenAlipay ?? profile.value?.onboarding.receivingRequirement === 'ALIPAY';
  const { hasFailed, isQuerying, refresh } = useReceivingStatus(showsAlipay);
  // Undefined while there is no profile value; the channel group then shows both wallets as not
  // open yet.
  const state = profile.value && receivingConfirmationState(profile.value.onboarding);
  return (
    <CorvanePage
      appBar={asOnboardingStage ? <WorkerOnboardingAppBar title={title} /> : <CorvaneAppBar title={title} />}
      backgroundColor="surface"
      className={styles.page}
    >
      <CorvaneRefresh onRefresh={refresh} className={styles.content}>
        <CorvaneReceivingChannelGroup
          showsAlipay={showsAlipay}
          isWechatOpen={state?.authorized ?? false}
          isAlipayOpen={state?.alipay.authorized ?? false}
          onChanged={setChosenAlipay}
        />
        {hasFailed && (
          <CorvaneText as="p" color="error" className={styles.failure}>
            开通状态自动刷新失败，请检查网络或手动刷新
          </CorvaneText>
        )}
        {profile.match({
          value: (data) => (
            <Channel
              data={data}
              showsAlipay={showsAlipay}
              isQuerying={isQuerying}
              onShowAlipay={() => setChosenAlipay(true)}
            />
          ),
          // The retry reloads the profile itself instead of calling `refresh`, since the profile
          // is what failed to load here.
          error: (error) => (
            <CorvaneErrorState
              title="收款状态加载失败"
              message={errorText(error)}
              actionLabel="重新加载"
              onAction={() => void providers.notifier(workerProfileProvider).reload()}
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
  showsAlipay: boolean;
  /** The wallet is being asked already, because the person has come back. */
  isQuerying: boolean;
  onShowAlipay: () => void;
}

/**
 * Shows the chosen wallet's card with the actions that fit its state. The parent must pass loaded
 * profile data; the confirmation state is derived again here from that data, so it is never
 * undefined below.
 */
function Channel({ data, showsAlipay, isQuerying, onShowAlipay }: ChannelProps) {
  const providers = useProviders();
  const isStillHere = useStillHere();
  // A running profile change makes the refresh button busy, except during the page's own status
  // query. The button then stays pressable, and `sync` answers the press with a toast.
  const isBusy = useValue(workerProfileChanges()) !== undefined && !isQuerying;
  const state = receivingConfirmationState(data.onboarding);
  const { canEnterCommitmentStep } = data;

  /** Asks the wallet, and says that something may have changed. */
  const sync = useAction(
    async (ask: () => Promise<unknown>) => {
      // Returning before `ask` keeps a second request from starting while the page's own query
      // runs.
      if (isQuerying) return CorvaneToast.info('正在查询开通状态，请稍候');
      await ask();
      // The person may have left during the request, so the success toast is tied to still being
      // on the page.
      if (isStillHere()) CorvaneToast.success('结果已更新，请查看当前办理状态');
    },
    (error) => CorvaneToast.info(errorText(error, '查询失败')),
  );

  // The two wallets part only here, below every hook call, so switching between them doesn't
  // change the order of hooks in this component.
  if (showsAlipay) {
    const { enabled, authorized, codeLink } = state.alipay;
    const refresh = async () => {
      // While Alipay isn't enabled there is nothing to ask the wallet, so the button only reloads
      // the profile, which is where a change of `enabled` would show.
      if (!enabled) return providers.notifier(workerProfileProvider).reload();
      // The picture is cached by its link. Dropping it first means it is fetched again even if the
      // sync brings back the same link, which is also how a picture that failed to load gets
      // another try.
      if (codeLink) providers.invalidate(alipayConfirmationQrProvider(codeLink));
      await syncAlipayConfirmation(providers, undefined);
    };
    return (
      <>
        <AlipayReceivingCard state={state.alipay} />
        {canEnterCommitmentStep && <Requirement data={data} />}
        {canEnterCommitmentStep && state.commitmentStatus !== 'APPROVED' && (
          <CommitmentButton status={state.commitmentStatus} />
        )}
        {!authorized && (
          <CorvaneReceivingAction
            label="刷新开通状态"
            icon="refresh"
            isBusy={isBusy}
            onPressed={() => void sync.run(refresh)}
          />
        )}
      </>
    );
  }

  // `nextAction` alone decides which request the button sends: 'CREATE_APPLICATION' applies,
  // everything else refreshes.
  const canApply = state.nextAction === 'CREATE_APPLICATION';
  // Affects only the label and icon. It is true while there is neither a code nor a created
  // confirmation; either of them turns the label into a refresh.
  const isFirst = !state.wechatCode && !state.confirmationCreated;
  const ask = canApply ? applyForWechatConfirmation : refreshWechatConfirmation;
  return (
    <>
      <WechatStatus data={data} state={state} onShowAlipay={onShowAlipay} />
      {canEnterCommitmentStep && <Requirement data={data} />}
      {state.readyForWechat && !state.authorized && (
        <CorvaneReceivingAction
          label={isFirst ? '生成微信认证码' : '刷新开通状态'}
          icon={isFirst ? 'qrCode' : 'refresh'}
          isBusy={isBusy}
          onPressed={() => void sync.run(() => ask(providers, undefined))}
        />
      )}
    </>
  );
}

/**
 * The wording is computed from the profile. Both wallets show it only once the commitment step is
 * open; before that, the WeChat success card carries the same message itself.
 */
const Requirement = ({ data }: { data: WorkerProfileData }) => (
  <CorvaneText as="p" variant="secondary" className={styles.requirement}>
    {receivingRequirementMessage(data)}
  </CorvaneText>
);

/**
 * Keyed by `nextAction`. The keys are plain strings, so a missing or misspelt one isn't a type
 * error; it falls back to `usualConfirmation`.
 */
const confirmationTexts: Readonly<Record<string, readonly [title: string, message: string]>> = {
  CONFIRM_CONTACT: ['微信开户意愿确认', '请使用营业执照上法人/经营者本人的微信扫码确认。'],
  CONFIRM_LEGAL_PERSON: ['经营者身份与开户意愿确认', '请使用营业执照上法人/经营者本人的微信扫码确认。'],
  AUTHORIZE_MERCHANT: ['核实收款商户号', '请由商家管理员使用微信扫码，确认收款商户号。'],
  AUTHORIZE_EXISTING_MERCHANT: ['继续开通微信商户收款', '请使用营业执照上法人/经营者本人的微信扫码确认。'],
  WAIT_FOR_REVIEW: ['微信正在审核或处理', '申请已提交，当前无需扫码。请稍后刷新开通状态。'],
};
const usualConfirmation = [
  '微信商户收款确认',
  '请按微信页面提示完成开户意愿确认及收款商户号核实，完成后返回 App 刷新开通状态。',
] as const;

interface WechatStatusProps {
  data: WorkerProfileData;
  state: ReceivingConfirmationState;
  onShowAlipay: () => void;
}

/**
 * The order of the checks matters: an authorized wallet comes first, then an account that isn't
 * ready for WeChat, and only then does `nextAction` choose between waiting, assistance and a code
 * to scan.
 */
function WechatStatus({ data, state, onShowAlipay }: WechatStatusProps) {
  if (state.authorized) {
    // With WeChat authorized, the profile decides what follows: the commitment if that step is
    // open, otherwise a button that switches this same page to Alipay without navigating.
    if (data.canEnterCommitmentStep) return <CommitmentCard state={state} />;
    return (
      <CorvaneReceivingSuccess title="微信商户收款已开通" message={receivingRequirementMessage(data)}>
        <NextButton label="开通支付宝商户收款" onPressed={onShowAlipay} />
      </CorvaneReceivingSuccess>
    );
  }
  if (!state.readyForWechat) return <OpeningProgress data={data} state={state} />;
  const [heading, message] = confirmationTexts[state.nextAction] ?? usualConfirmation;
  if (state.nextAction === 'WAIT_FOR_REVIEW') {
    return <OpeningStatusCard icon="hourglass" title={heading} message={message} />;
  }
  // This action has no entry in `confirmationTexts`, so `heading` and `message` hold the usual
  // scan instructions here. The card brings its own texts, because no code is shown in this case.
  if (state.nextAction === 'PLATFORM_ASSISTANCE') {
    return (
      <OpeningStatusCard
        icon="warning"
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

/**
 * Three outcomes: a decoded picture, a code that yields no picture, and no code yet. Only the
 * first can be saved, as the frame holds plain text in the other two.
 */
function WechatCode({ code, isCreated }: { code: string; isCreated: boolean }) {
  // Decoding is repeated only when the code changes, not on each render of the page.
  const picture = useMemo(() => decodeWechatCode(code), [code]);
  if (picture) {
    return (
      <CorvaneReceivingQrFrame canSave>
        <ConfirmationCode picture={picture} wallet="微信" testId="wechatConfirmationQrCode" />
      </CorvaneReceivingQrFrame>
    );
  }
  // Used only when there is no code. A created confirmation means the code is still to come;
  // otherwise the person has to ask for one with the button below.
  const reason = isCreated ? '认证码生成中，请稍后刷新。' : '点击下方按钮生成微信认证码。';
  return (
    <CorvaneReceivingQrFrame canSave={false}>
      {code ? '认证码加载失败，请刷新后重试。' : reason}
    </CorvaneReceivingQrFrame>
  );
}

/** Before WeChat can be confirmed: the bank opens the account, or wants something corrected. */
function OpeningProgress({ data, state }: Pick<WechatStatusProps, 'data' | 'state'>) {
  const navigator = useNavigator();
  const { correctionTarget, rejectionReason } = data.profile;
  // A correction goes before the failure and waiting cards, since it is the one case here in which
  // the person can act.
  if (correctionTarget) {
    const [heading, label] = {
      certification: ['证件信息需要修改', '修改证件信息'],
      receiving: ['收款银行账号信息需要修改', '修改收款银行账号信息'],
      both: ['入驻资料需要修改', '开始修改'],
    }[correctionTarget] as [string, string];
    // 'both' starts at the certification, just as 'certification' does; only 'receiving' goes
    // straight to the bank account form.
    const open = correctionTarget === 'receiving' ? openReceivingForm : openCertification;
    return (
      <OpeningStatusCard
        icon="edit"
        tone="warning"
        title={heading}
        message={rejectionReason?.trim() || '请按平台要求修改资料，完成后重新提交审核。'}
      >
        <NextButton label={label} onPressed={() => void open(navigator)} />
      </OpeningStatusCard>
    );
  }
  // Reached only without a correction target, so the card offers no button: there is nothing for
  // the person to edit yet.
  if (state.hasWorkflowFailure) {
    return (
      <OpeningStatusCard
        icon="warning"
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

/** The wallets are ready: what is left is the promise on video. */
function CommitmentCard({ state }: { state: ReceivingConfirmationState }) {
  const { commitmentStatus: status, commitmentRejectionReason: reason } = state;
  // 'APPROVED' is the only status without a button, as nothing is left to do. Any status not named
  // here, such as one before a first recording, lands in the default and invites the person to
  // record.
  switch (status) {
    case 'APPROVED':
      return (
        <CorvaneReceivingSuccess
          title="接单认证已完成"
          message="收款开通和安全承诺均已通过，现在可以上线接单。"
        />
      );
    case 'PENDING_REVIEW':
      return (
        <OpeningStatusCard
          icon="shield"
          title="安全承诺审核中"
          message="视频已提交，平台审核通过后即可上线接单。"
        >
          <CommitmentButton status={status} />
        </OpeningStatusCard>
      );
    case 'REJECTED':
      return (
        <OpeningStatusCard
          icon="warning"
          tone="warning"
          title="安全承诺需要重录"
          message={reason ?? '请按平台要求重新录制承诺视频。'}
        >
          <CommitmentButton status={status} />
        </OpeningStatusCard>
      );
    default:
      return (
        <CorvaneReceivingSuccess
          title="收款账户已开通"
          message="已完成平台要求的收款认证，请继续录制安全承诺视频。"
        >
          <CommitmentButton status={status} />
        </CorvaneReceivingSuccess>
      );
  }
}

/**
 * Every status opens the same commitment page; only the label differs. 'REJECTED' gives '重新录制',
 * and a status without an entry gives '录制安全承诺'.
 */
function CommitmentButton({ status }: { status: string }) {
  const navigator = useNavigator();
  const labels: Readonly<Record<string, string>> = { PENDING_REVIEW: '查看审核状态', REJECTED: '重新录制' };
  return (
    <NextButton
      label={labels[status] ?? '录制安全承诺'}
      onPressed={() => void openCommitmentVideo(navigator)}
    />
  );
}

/**
 * Authorization overrides everything else. After it, the presence of a code link decides whether
 * there is something to scan or just a status to read.
 */
function AlipayReceivingCard({ state }: { state: AlipayReceivingState }) {
  const { authorized, enabled, reported, codeLink, canApply, error } = state;
  const heading = () => {
    if (authorized) return '支付宝商户收款已开通';
    if (!enabled) return '支付宝商户收款暂未开放';
    return reported ? '支付宝商家认证' : '支付宝商户收款待开通';
  };
  // The first match wins. An error therefore replaces the scanning instructions even when a link
  // exists, while the code itself is still drawn below it. Without error or link, `canApply` is
  // told as waiting for the platform, whether or not an application was reported.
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
  if (!codeLink) return <OpeningStatusCard icon="wallet" title={heading()} message={message()} />;
  return (
    <CorvaneReceivingConfirmation title={heading()} message={message()}>
      <AlipayCode link={codeLink} />
    </CorvaneReceivingConfirmation>
  );
}

/**
 * Loads the picture through the provider keyed by the link, the same key `Channel` invalidates on
 * a refresh. Saving is offered only while a picture is held.
 */
function AlipayCode({ link }: { link: string }) {
  const code = useValue(alipayConfirmationQrProvider(link));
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

interface OpeningStatusCardProps {
  icon: IconName;
  tone?: 'info' | 'warning';
  title: string;
  message: string;
  children?: ReactNode;
}

/**
 * The tone colours the icon and, at 0.12, the patch behind it, so both change together. Children
 * go below the message and hold the next step, if there is one.
 */
const OpeningStatusCard = ({ icon, tone = 'info', title, message, children }: OpeningStatusCardProps) => (
  <section className={styles.status}>
    <div className={styles.statusHeader}>
      <span className={styles.statusIcon} style={{ background: thinned(tone, 0.12) }}>
        <CorvaneIcon icon={icon} size={22} color={tone} />
      </span>
      <CorvaneText as="h2" variant="sectionTitle">
        {title}
      </CorvaneText>
    </div>
    <CorvaneText as="p" color="onSurfaceVariant">
      {message}
    </CorvaneText>
    {children}
  </section>
);

/**
 * A running profile change takes the handler away, so nobody moves on in the middle of it. Unlike
 * the refresh button in `Channel`, this makes no exception for the page's own status query.
 */
function NextButton({ label, onPressed }: { label: string; onPressed: () => void }) {
  const isBusy = useValue(workerProfileChanges()) !== undefined;
  return (
    <CorvaneButton
      expand
      type="tonal"
      size="large"
      label={label}
      icon="arrowRight"
      iconAlignment="end"
      onPressed={isBusy ? undefined : onPressed}
    />
  );
}
