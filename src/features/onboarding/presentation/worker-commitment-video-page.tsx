/*
 * Takes the technician through the safety promise: the state of the video, the consent, then
 * recording and upload. One controller holds the video, the recording, the message and the
 * progress; the components read these from it and start their work through it. The page shows
 * content, progress or an error, and the recording steps appear only while a video may still be
 * sent. Consent lives in the steps themselves and is cleared after a successful submission.
 */
import { useState } from 'react';
import type { WorkerCommitmentVideoModel } from '#api/worker-onboarding-models.ts';
import { errorText } from '#core/errors/error-text.ts';
import { workerProfileChanges } from '#features/profile/providers.ts';
import { lookupTable } from '#runtime/lookup-table.ts';
import { useRoute } from '#runtime/navigation/index.ts';
import { useProviders, useValue } from '#runtime/providers/index.ts';
import { openCameraCapture } from '#shared/presentation/routes.ts';
import { CorvanePage } from '#shared/ui/bars/corvane-page.tsx';
import { CorvaneButton } from '#shared/ui/buttons/corvane-button.tsx';
import { CorvanePressable } from '#shared/ui/buttons/corvane-pressable.tsx';
import { useAction } from '#shared/ui/buttons/use-action.ts';
import { CorvaneCheckbox } from '#shared/ui/forms/corvane-checkbox.tsx';
import { CorvaneIcon } from '#shared/ui/icons/corvane-icon.tsx';
import type { IconName } from '#shared/ui/icons/icon-shapes.ts';
import { CorvaneRefresh } from '#shared/ui/lists/corvane-refresh.tsx';
import { CorvaneFetchErrorState } from '#shared/ui/states/corvane-fetch-error-state.tsx';
import { CorvaneProgress } from '#shared/ui/states/corvane-progress.tsx';
import { CorvaneSurfaceCard } from '#shared/ui/surfaces/corvane-surface-card.tsx';
import { CorvaneTag, type CorvaneTagTone } from '#shared/ui/text/corvane-tag.tsx';
import { CorvaneText } from '#shared/ui/text/corvane-text.tsx';
import { CorvaneToast } from '#shared/ui/toast/corvane-toast.ts';
import { uploadCommitmentVideo } from '../application/application-changes.ts';
import {
  commitmentVideoControllerProvider,
  statementOf,
} from '../application/commitment-video-controller.ts';
import { commitmentVideoDiagnosticsProvider } from '../data/commitment-video-diagnostics.ts';
import stage from './application-stage.module.css';
import styles from './worker-commitment-video-page.module.css';
import { WorkerOnboardingAppBar } from './worker-onboarding-app-bar.tsx';

/** The last step before the first order: a video in which the technician promises to work safely. */
export function WorkerCommitmentVideoPage() {
  const controller = useProviders().notifier(commitmentVideoControllerProvider);
  const { video, error, isLoading } = useValue(commitmentVideoControllerProvider);
  const content = () => {
    // A video in the state comes first, even while a reload is running or after one has failed.
    // Progress and the error state stand in only when there is no video to show.
    if (video) return <Commitment video={video} />;
    if (isLoading) return <CorvaneProgress label="正在加载承诺内容" />;
    return (
      <CorvaneFetchErrorState error={error} title="暂时无法加载" onRetry={() => void controller.load()} />
    );
  };
  return (
    <CorvanePage appBar={<WorkerOnboardingAppBar title="安全承诺" />} scrollsInside>
      {content()}
    </CorvanePage>
  );
}

function Commitment({ video }: { video: WorkerCommitmentVideoModel }) {
  const controller = useProviders().notifier(commitmentVideoControllerProvider);
  // A missing status counts as NOT_SUBMITTED and opens the steps. PENDING_REVIEW, APPROVED and any
  // status not listed here keep them closed.
  const isOpen = ['NOT_SUBMITTED', 'REJECTED'].includes(video.status ?? 'NOT_SUBMITTED');
  const refresh = async () => {
    await controller.load();
    // Read from the controller after the wait, because the values this component was drawn with
    // date from before the reload. With a video on screen the error state isn't drawn, so a toast
    // has to tell of the failure.
    const { error } = controller.state;
    if (error !== undefined) CorvaneToast.info(errorText(error, '刷新失败，请重试'));
  };
  return (
    <CorvaneRefresh onRefresh={refresh} className={stage.content}>
      <StatusCard video={video} />
      {isOpen && <RecordingSteps video={video} />}
    </CorvaneRefresh>
  );
}

function RecordingSteps({ video }: { video: WorkerCommitmentVideoModel }) {
  const providers = useProviders();
  const route = useRoute();
  const controller = providers.notifier(commitmentVideoControllerProvider);
  const { recording, message, progress, isRecording } = useValue(commitmentVideoControllerProvider);
  const underWay = useValue(workerProfileChanges());
  // Any profile change blocks the buttons, but only the video's own upload shows the loading label
  // and the percentage.
  const isUploading = underWay?.command === uploadCommitmentVideo;
  const isBusy = isRecording || underWay !== undefined;
  const [hasAgreed, setAgreed] = useState(false);
  // Undefined while busy, which takes the handler from both the box and the text beside it.
  // Consent therefore can't change during a recording or an upload.
  const agree = isBusy ? undefined : setAgreed;
  const statement = statementOf(video);

  const capture = () =>
    openCameraCapture(route, {
      kind: 'commitmentVideo',
      promiseText: statement,
      // Looked up at each event. Where there are no diagnostics to report to, the event is dropped
      // and the recording goes on.
      onDiagnostic: (event) => providers.read(commitmentVideoDiagnosticsProvider)?.report(event),
    });
  // Recording and uploading again both pass through here, so they share the consent check, the
  // busy state and the error handling.
  const submit = useAction(
    async (send: () => Promise<boolean>) => {
      if (!hasAgreed) return CorvaneToast.info('请先阅读并同意视频使用说明');
      // A false answer means that nothing was submitted. The consent stays ticked, so the person
      // can try again at once.
      if (!(await send())) return;
      // Consent covers one submission. A further video, such as one after a rejection, needs a new
      // tick.
      setAgreed(false);
      return { success: '承诺视频已提交审核' };
    },
    (error) => {
      // Most often the page itself shows why.
      if (!controller.state.message) CorvaneToast.error(errorText(error));
    },
  );
  const record = () => {
    // The camera is given this statement as the promise to read, so without it the recording
    // doesn't start. This is checked before the consent.
    if (!statement) return CorvaneToast.info('承诺文案加载异常，请刷新后重试');
    void submit.run(() => controller.record(capture));
  };
  // Sends the recording that the controller already has, without opening the camera.
  const upload = () => void submit.run(() => controller.submit());

  // The label of the main button while no recording is kept. Once there is one, that button
  // uploads it again and a text button below offers a new recording.
  const recordLabel = video.status === 'REJECTED' ? '重新录制' : '开始录制';
  return (
    <>
      <CorvaneSurfaceCard className={styles.card}>
        <CorvaneText as="p" className={styles.statement} testId="commitmentStatement">
          {statement}
        </CorvaneText>
      </CorvaneSurfaceCard>
      <div className={styles.consent}>
        <CorvaneCheckbox value={hasAgreed} onChanged={agree} semanticLabel="同意视频使用说明" />
        <CorvanePressable onPressed={agree && (() => agree(!hasAgreed))}>
          我同意平台录制、加密保存并仅将本视频用于入驻安全审核及必要的合规复核。
        </CorvanePressable>
      </div>
      {message && (
        <CorvaneText as="p" color="error">
          {message}
        </CorvaneText>
      )}
      <CorvaneButton
        expand
        size="large"
        label={recording ? '重新上传' : recordLabel}
        loading={isUploading}
        loadingLabel="正在上传视频"
        onPressed={isBusy ? undefined : recording ? upload : record}
      />
      {isUploading && progress !== undefined && (
        <CorvaneText as="p" tabular className={styles.note}>
          {`已上传 ${progress}%`}
        </CorvaneText>
      )}
      {recording && !isUploading && (
        <CorvaneButton type="text" label="重新录制" onPressed={isBusy ? undefined : record} />
      )}
      <CorvaneText as="p" variant="secondary" className={styles.note}>
        只能使用前置摄像头现场录制，不支持从相册选择。
      </CorvaneText>
    </>
  );
}

/**
 * How one state of the video looks on the status card. `text` gives way to the reason for a
 * rejection when there is one.
 */
interface StatusLook {
  readonly icon: IconName;
  readonly title: string;
  readonly tag: string;
  readonly tone: CorvaneTagTone;
  readonly text: string;
}

const looks = lookupTable<StatusLook>({
  PENDING_REVIEW: {
    icon: 'clock',
    title: '等待平台审核',
    tag: '审核中',
    tone: 'primary',
    text: '工作人员会核对本人出镜、完整朗读和音画清晰度。审核通过后即可上线接单。',
  },
  APPROVED: {
    icon: 'shieldCheck',
    title: '安全承诺已通过',
    tag: '已通过',
    tone: 'success',
    text: '全部入驻步骤已经完成，现在可以进入技师工作台上线接单。',
  },
  REJECTED: {
    icon: 'info',
    title: '需要重新录制',
    tag: '未通过',
    tone: 'error',
    text: '上次视频未通过审核，请按要求重新录制。',
  },
});
/**
 * Stands in for a status that the table lacks: a missing one, NOT_SUBMITTED, or one that this page
 * doesn't know.
 */
const toBeDone: StatusLook = {
  icon: 'shield',
  title: '最后一步：录制安全承诺',
  tag: '待完成',
  tone: 'warning',
  text: '完成收款开通后，需要本人出镜并完整朗读承诺内容。',
};

function StatusCard({ video: { status = '', rejectionReason } }: { video: WorkerCommitmentVideoModel }) {
  const { icon, title, tag, tone, text } = looks[status] ?? toBeDone;
  // Only a rejection shows its reason. A missing reason, or one made of spaces, comes out falsy,
  // and the card falls back to the standard text of the look.
  const reason = status === 'REJECTED' && rejectionReason?.trim();
  return (
    <CorvaneSurfaceCard className={styles.card}>
      <div className={styles.status}>
        <CorvaneIcon icon={icon} size={28} />
        <CorvaneText as="h2" variant="itemTitle" className={styles.title}>
          {title}
        </CorvaneText>
        <CorvaneTag label={tag} tone={tone} />
      </div>
      <CorvaneText as="p" color="onSurfaceVariant">
        {reason || text}
      </CorvaneText>
    </CorvaneSurfaceCard>
  );
}
