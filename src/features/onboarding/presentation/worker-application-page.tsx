/*
 * Leads a technician through the onboarding, from the checklist to the entry into the workbench.
 * The profile provider holds the shared state: the page refreshes it, Stage picks one screen from
 * it, and the checklist derived from it decides which steps are open and what can be submitted.
 * Submitting fetches the profile anew and sends what that newest copy yields, not what was on the
 * screen. A changed profile renders the page again, so no screen has to navigate to the next
 * stage.
 */
import { useEffect } from 'react';
import { errorText } from '#core/errors/error-text.ts';
import { useModeSwitch } from '#features/app-mode/views.ts';
import type { WorkerProfileData } from '#features/profile/domain/worker-profile-data.ts';
import { workerProfileChanges, workerProfileProvider } from '#features/profile/providers.ts';
import { useRoute } from '#runtime/navigation/index.ts';
import { useProviders, useValue } from '#runtime/providers/index.ts';
import { CorvaneBottomActionBar } from '#shared/ui/bars/corvane-bottom-action-bar.tsx';
import { CorvanePage } from '#shared/ui/bars/corvane-page.tsx';
import { CorvaneButton } from '#shared/ui/buttons/corvane-button.tsx';
import { useAction } from '#shared/ui/buttons/use-action.ts';
import { showCorvaneConfirmDialog } from '#shared/ui/dialogs/show-corvane-confirm-dialog.tsx';
import { CorvaneCircularProgress } from '#shared/ui/states/corvane-circular-progress.tsx';
import { CorvaneErrorState } from '#shared/ui/states/corvane-error-state.tsx';
import { CorvaneResult } from '#shared/ui/states/corvane-result.tsx';
import { CorvaneToast } from '#shared/ui/toast/corvane-toast.ts';
import { failureToast } from '#shared/ui/toast/failure-toast.ts';
import { submissionElsewhere, submitApplication } from '../application/application-changes.ts';
import { mustCorrect } from '../domain/correction.ts';
import {
  type WorkerApplicationChecklist,
  workerApplicationChecklist,
} from '../domain/worker-application-checklist.ts';
import { openBasicInfo, openCertification, openReceivingForm } from '../routes.ts';
import { CorvaneApplicationReview } from './corvane-application-review.tsx';
import {
  CorrectionCard,
  CorvaneRecruitmentBanner,
  CorvaneRecruitmentProgressCard,
  CorvaneRecruitmentRequirement,
  CorvaneRecruitmentReviewNotice,
} from './corvane-recruitment.tsx';
import styles from './worker-application-page.module.css';
import { WorkerCommitmentVideoPage } from './worker-commitment-video-page.tsx';
import { WorkerOnboardingAppBar } from './worker-onboarding-app-bar.tsx';
import { WorkerWechatConfirmationPage } from './worker-wechat-confirmation-page.tsx';

const appBar = <WorkerOnboardingAppBar title="商家入驻" />;
const ground = '#fcfaf8';

/**
 * The way from the first thought of it to the workbench. What shows follows from the technician's profile alone, so the
 * page moves on by itself when the platform has decided.
 */
export function WorkerApplicationPage() {
  const providers = useProviders();
  useEffect(() => {
    const profile = providers.notifier(workerProfileProvider);
    // Refreshes only a profile that is already there; a first load or an error is left to the
    // match below. Nothing here waits for the promise, hence the void.
    if (profile.state.hasValue) void profile.refreshQuietly();
  }, [providers]);

  return useValue(workerProfileProvider).match({
    value: (data) => <Stage data={data} />,
    error: (error) => (
      <CorvanePage appBar={appBar} backgroundColor={ground}>
        <CorvaneErrorState
          type="network"
          title="入驻资料加载失败"
          message={errorText(error)}
          actionLabel="重新加载"
          onAction={() => providers.reset(workerProfileProvider)}
        />
      </CorvanePage>
    ),
    loading: () => (
      <CorvanePage appBar={appBar} backgroundColor={ground} className={styles.loading}>
        <CorvaneCircularProgress strokeWidth={3} />
      </CorvanePage>
    ),
  });
}

const showRefreshFailure = failureToast('刷新失败，请重试');

function Stage({ data }: { data: WorkerProfileData }) {
  const providers = useProviders();
  const { enterWorkerMode } = useModeSwitch();
  const { profile, canEnterWorkbench, canEnterCommitmentStep } = data;
  // The order of these checks matters, since the first that holds wins: the workbench comes before
  // the commitment video, and the video before the approved stage. An approved profile that may
  // already enter the commitment step therefore doesn't go back to the WeChat confirmation.
  if (canEnterWorkbench) {
    return (
      <CorvanePage appBar={appBar} backgroundColor={ground}>
        <CorvaneResult
          title="入驻审核已全部通过"
          description="可以进入技师工作台，设置服务范围和排班。"
          actionLabel="进入技师工作台"
          onAction={() => void enterWorkerMode()}
        />
      </CorvanePage>
    );
  }
  if (canEnterCommitmentStep) return <WorkerCommitmentVideoPage />;
  if (profile.stage === 'approved') return <WorkerWechatConfirmationPage asOnboardingStage />;
  // The application can't be edited from this screen. A failed refresh is caught and handed to
  // showRefreshFailure, so the rejection doesn't reach the review component.
  if (profile.stage === 'pending') {
    return (
      <CorvanePage appBar={appBar} backgroundColor="#fcfcfc" scrollsInside>
        <CorvaneApplicationReview
          submittedAt={profile.submittedAt}
          onRefresh={() => providers.refresh(workerProfileProvider).catch(showRefreshFailure)}
        />
      </CorvanePage>
    );
  }
  // The stages left over, needsChanges among them, get the checklist, from which the steps can be
  // opened and submitted.
  return <Checklist data={data} />;
}

function Checklist({ data }: { data: WorkerProfileData }) {
  const providers = useProviders();
  const route = useRoute();
  // Tells of changes to the worker profile, while submit.isBusy tells of this action's own run;
  // either one puts the button into its loading state.
  const isBusy = useValue(workerProfileChanges()) !== undefined;
  const checklist = workerApplicationChecklist(data);
  const { stage, rejectionReason } = data.profile;

  const submit = useAction(
    async () => {
      // This first look uses the checklist on the screen, so an incomplete application gets its
      // reason at once, without a dialog or a request.
      const { submission, submissionError } = checklist;
      if (!submission) return CorvaneToast.info(submissionError ?? '');
      const isSure = await showCorvaneConfirmDialog(route, '确认提交', '确认提交审核？', {
        message: '提交后审核完成前不能修改资料。',
      });
      if (!isSure) return;
      // What the backend has now is submitted: another phone may have corrected it.
      const newest = workerApplicationChecklist(await providers.refresh(workerProfileProvider));
      // The refreshed profile may lack something that the one on the screen had, so the check is
      // repeated; without it there might be no submission to hand on.
      if (!newest.submission) return CorvaneToast.info(newest.submissionError ?? '');
      await submitApplication(providers, newest.submission);
      return { success: '申请已提交，请等待平台审核' };
    },
    failureToast('提交失败'),
    { tellsElsewhere: submissionElsewhere },
  );

  // With a correction target the reason stands in the alert card, and a general text replaces it
  // if there is none. Without a target the reason shows as a plain notice, and no reason means no
  // notice.
  return (
    <CorvanePage
      appBar={appBar}
      backgroundColor={ground}
      className={styles.checklist}
      bottomBar={
        <CorvaneBottomActionBar>
          <CorvaneButton
            expand
            size="large"
            label={stage === 'needsChanges' ? '重新提交审核' : '提交审核'}
            icon={stage === 'needsChanges' ? undefined : 'send'}
            loading={isBusy || submit.isBusy}
            onPressed={() => void submit.run()}
          />
        </CorvaneBottomActionBar>
      }
    >
      <CorvaneRecruitmentBanner />
      <CorvaneRecruitmentRequirement />
      {checklist.correctionTarget ? (
        <CorrectionCard title="收款账户开通未完成" message={rejectionReason ?? '请按平台要求修改相关资料'} />
      ) : (
        rejectionReason && <CorvaneRecruitmentReviewNotice reason={rejectionReason} />
      )}
      <Steps checklist={checklist} />
    </CorvanePage>
  );
}

function Steps({ checklist }: { checklist: WorkerApplicationChecklist }) {
  const route = useRoute();
  const { basicComplete, certificationComplete, receivingDetailsReady, correctionTarget } = checklist;
  const { requiredCertificationCount: required, uploadedRequiredCount: uploaded } = checklist;

  const certificationStatus = () => {
    // A wanted correction goes before everything else, because papers that count as complete may
    // still have to be changed. The card's isComplete leaves out the same case, so that status and
    // colour agree.
    if (mustCorrect(correctionTarget, 'certification')) return '需修改';
    if (certificationComplete) return '已完成';
    if (!basicComplete) return '未解锁';
    // With 3 required papers and 2 uploaded this gives 2/3. If none are required, 配置异常 shows
    // instead of a count out of 0.
    return required > 0 ? `${uploaded}/${required}` : '配置异常';
  };
  const receivingStatus = () => {
    if (mustCorrect(correctionTarget, 'receiving')) return '需修改';
    if (receivingDetailsReady) return '已完成';
    // Reached only while the details aren't ready: they wait to be filled in once certification is
    // complete, and count as locked until then.
    return certificationComplete ? '待填写' : '未解锁';
  };
  // The steps open one after another: basic information from the start, certification after
  // basicComplete, the bank account after certificationComplete. A step that isn't open gets no
  // onTap, which is what locks its card.
  return (
    <>
      <CorvaneRecruitmentProgressCard
        icon="idCard"
        title="基本信息"
        status={basicComplete ? '已完成' : '待完善'}
        isComplete={basicComplete}
        onTap={() => void openBasicInfo(route)}
      />
      <CorvaneRecruitmentProgressCard
        icon="certified"
        title="证件信息"
        status={certificationStatus()}
        isComplete={certificationComplete && !mustCorrect(correctionTarget, 'certification')}
        onTap={basicComplete ? () => void openCertification(route) : undefined}
      />
      <CorvaneRecruitmentProgressCard
        icon="bank"
        title="收款银行账号信息"
        status={receivingStatus()}
        isComplete={receivingDetailsReady && !mustCorrect(correctionTarget, 'receiving')}
        onTap={certificationComplete ? () => void openReceivingForm(route) : undefined}
      />
    </>
  );
}
