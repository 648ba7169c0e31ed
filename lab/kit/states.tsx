import { useState } from 'react';
import { ApiConnectionException, ApiException, SessionExpiredException } from '#api/client/errors.ts';
import { CorvaneLoginMethodsSkeleton } from '#features/auth/presentation/corvane-login-methods-skeleton.tsx';
import { CorvaneFeedSkeleton } from '#features/content/presentation/corvane-feed-skeleton.tsx';
import { CorvaneInboxSkeleton } from '#features/messages/presentation/inbox/corvane-inbox-skeleton.tsx';
import { CorvaneFeedbackStatusTabs } from '#features/portal/presentation/corvane-feedback-status-tabs.tsx';
import { CorvaneButton } from '#shared/ui/buttons/corvane-button.tsx';
import { CorvaneCircularProgress } from '#shared/ui/states/corvane-circular-progress.tsx';
import { CorvaneEmpty, CorvaneEmptyImage, type CorvaneEmptyType } from '#shared/ui/states/corvane-empty.tsx';
import { CorvaneFetchErrorState } from '#shared/ui/states/corvane-fetch-error-state.tsx';
import { CorvaneLinearProgress, CorvaneProgress } from '#shared/ui/states/corvane-progress.tsx';
import { CorvaneResult, type CorvaneResultType } from '#shared/ui/states/corvane-result.tsx';
import { CorvaneSelectableTag, CorvaneTag, type CorvaneTagTone } from '#shared/ui/text/corvane-tag.tsx';
import { CorvaneToast } from '#shared/ui/toast/corvane-toast.ts';
import { type KitSection, Sample, useOutcome } from './kit-page.tsx';

const emptyTypes: CorvaneEmptyType[] = [
  'data',
  'content',
  'records',
  'search',
  'orders',
  'favorites',
  'messages',
  'address',
  'history',
  'help',
  'files',
  'activity',
];
const resultTypes: CorvaneResultType[] = ['success', 'warning', 'error', 'info'];
const tagTones: CorvaneTagTone[] = ['neutral', 'primary', 'success', 'warning', 'error'];

const failures = {
  网络: new ApiConnectionException('请求超时，请稍后重试'),
  繁忙: new ApiException(503, { code: 'BUSY', message: '服务繁忙，请稍后再试', requestId: '' }),
  登录: new SessionExpiredException(),
};

function Toasts() {
  return (
    <Sample name="CorvaneToast">
      <CorvaneButton type="outlined" label="成功提示" onPressed={() => CorvaneToast.success('地址已保存')} />
      <CorvaneButton type="outlined" label="提示" onPressed={() => CorvaneToast.info('已复制订单号')} />
      <CorvaneButton
        type="outlined"
        label="失败提示"
        onPressed={() =>
          CorvaneToast.error(
            '支付没有完成，请检查网络后重试。如果已经扣款，订单会在几分钟内自动更新，请不要重复支付，也不要关闭应用，感谢你的耐心等待。',
          )
        }
      />
    </Sample>
  );
}

function Tags() {
  const [selected, setSelected] = useState(true);
  const [status, setStatus] = useState<string | undefined>();
  return (
    <>
      <Sample name="CorvaneTag, CorvaneSelectableTag">
        {tagTones.map((tone) => (
          <CorvaneTag key={tone} label="实名认证" tone={tone} />
        ))}
        <CorvaneSelectableTag label="力度适中" selected={selected} onSelected={setSelected} />
        <CorvaneSelectableTag
          label="准时"
          selected={!selected}
          dense
          onSelected={() => setSelected(!selected)}
        />
      </Sample>
      <Sample name="CorvaneFeedbackStatusTabs" bare>
        <CorvaneFeedbackStatusTabs
          selected={status}
          onChanged={setStatus}
          options={[
            [undefined, '全部'],
            ['SUBMITTED', '待受理'],
            ['PROCESSING', '处理中'],
            ['CLOSED', '已关闭'],
          ]}
        />
      </Sample>
    </>
  );
}

function Errors() {
  const [outcome, show] = useOutcome();
  return (
    <>
      <Sample name="outcome">{outcome}</Sample>
      {Object.entries(failures).map(([name, error]) => (
        <Sample key={name} name={`CorvaneFetchErrorState, ${name}`} bare>
          <CorvaneFetchErrorState error={error} title="订单加载失败" onRetry={() => show('重试')} />
        </Sample>
      ))}
      <Sample name="compact" bare>
        <CorvaneFetchErrorState
          compact
          error={failures.网络}
          title="附近技师加载失败"
          onRetry={() => show('重试')}
        />
      </Sample>
    </>
  );
}

export const statesSection: KitSection = {
  id: 'states',
  title: '加载、空白与失败',
  Pieces: () => (
    <>
      <Toasts />
      <Sample name="CorvaneCircularProgress, CorvaneProgress">
        <CorvaneCircularProgress />
        <CorvaneCircularProgress value={0.7} />
        <CorvaneCircularProgress size={20} strokeWidth={2} />
        <CorvaneProgress label="正在加载承诺内容" />
      </Sample>
      <Sample name="CorvaneLinearProgress" bare>
        <CorvaneLinearProgress />
      </Sample>
      <Tags />
      <Sample name="CorvaneEmptyImage">
        {emptyTypes.map((type) => (
          <CorvaneEmptyImage key={type} type={type} width={104} height={84} />
        ))}
      </Sample>
      <Sample name="CorvaneEmpty" bare>
        <CorvaneEmpty title="暂无记录" type="records" />
        <CorvaneEmpty fullPage title="还没有订单" type="orders" actionLabel="去预约" onAction={() => {}} />
      </Sample>
      {resultTypes.map((type) => (
        <Sample key={type} name={`CorvaneResult ${type}`} bare>
          <CorvaneResult
            type={type}
            title="入驻审核已全部通过"
            description="可以进入技师工作台，设置服务范围和排班。"
            actionLabel="进入技师工作台"
            onAction={() => {}}
          />
        </Sample>
      ))}
    </>
  ),
};

export const errorsSection: KitSection = { id: 'errors', title: '请求失败', Pieces: Errors };

export const skeletonsSection: KitSection = {
  id: 'skeletons',
  title: '骨架屏',
  Pieces: () => (
    <>
      <Sample name="CorvaneFeedSkeleton" bare>
        <CorvaneFeedSkeleton />
      </Sample>
      <Sample name="CorvaneInboxSkeleton" bare>
        <CorvaneInboxSkeleton />
      </Sample>
      <Sample name="CorvaneLoginMethodsSkeleton" bare>
        <CorvaneLoginMethodsSkeleton count={3} />
      </Sample>
    </>
  ),
};
