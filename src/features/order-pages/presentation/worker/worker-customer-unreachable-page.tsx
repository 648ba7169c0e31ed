/*
 * Guides a technician through a customer who can't be reached, from the wait at the door to the
 * finished record. While the incident is waiting, the page gathers photos, a description and the
 * location, and ends in one of two ways: the evidence goes to review, or the customer has turned
 * up and the wait is closed. Evidence can be sent once the deadline has passed and enough photos
 * are there; the location can only add a warning. In any other status the page shows the record,
 * which can be withdrawn as long as it is submitted.
 */
import { useEffect, useState } from 'react';
import type { WorkerUnreachableFeePlanModel } from '#api/after-sale-amounts-models.ts';
import type { OrderServiceIncidentModel } from '#api/order-service-incident-models.ts';
import { WorkerFeePlanAmounts, WorkerWithdrawUnreachableButton } from '#features/after-sales/views.ts';
import {
  endWaiting,
  submitEvidence,
  type WorkerLocationCheck,
  workerLocationCheckProvider,
} from '#features/orders/providers.ts';
import { useRoute } from '#runtime/navigation/index.ts';
import { useProviders, useValue } from '#runtime/providers/index.ts';
import { serverTimeProvider } from '#shared/application/server-time.ts';
import { placeDistanceText } from '#shared/format/distances.ts';
import { useFormPhotos } from '#shared/presentation/use-form-photos.ts';
import { CorvaneAppBar } from '#shared/ui/bars/corvane-app-bar.tsx';
import { CorvaneBottomActionBar } from '#shared/ui/bars/corvane-bottom-action-bar.tsx';
import { CorvanePage } from '#shared/ui/bars/corvane-page.tsx';
import { CorvaneButton } from '#shared/ui/buttons/corvane-button.tsx';
import { showCorvaneCupertinoActionSheet } from '#shared/ui/dialogs/show-corvane-cupertino-action-sheet.tsx';
import { CorvaneTextarea } from '#shared/ui/forms/corvane-textarea.tsx';
import { CorvaneUploadGrid } from '#shared/ui/images/corvane-upload-grid.tsx';
import orderPageStyles from '#shared/ui/orders/order-page.module.css';
import { CorvaneSurfaceCard } from '#shared/ui/surfaces/corvane-surface-card.tsx';
import { CorvaneText } from '#shared/ui/text/corvane-text.tsx';
import { FulfillmentSectionTitle } from './fulfillment-section-title.tsx';
import { IncidentLocationCard } from './incident-location-card.tsx';
import { IncidentWaitingCard } from './incident-waiting-card.tsx';
import { useVisitStep, type VisitQuestion } from './use-visit-step.ts';
import styles from './worker-customer-unreachable-page.module.css';
import { WorkerCustomerUnreachableRecord } from './worker-customer-unreachable-record.tsx';
import { showWorkerOrderFailure } from './worker-order-failure.ts';
import barStyles from './worker-step-bar.module.css';

interface WorkerCustomerUnreachablePageProps {
  orderId: string;
  incident: OrderServiceIncidentModel;
}

/** What is done about a customer who can't be reached at the door: the wait, and then its record. */
export function WorkerCustomerUnreachablePage(props: WorkerCustomerUnreachablePageProps) {
  // Two components and not one with branches, as each has its own hooks. When the status leaves
  // `WAITING`, the wait is unmounted, and the description typed there goes with it.
  return props.incident.status === 'WAITING' ? <IncidentWait {...props} /> : <IncidentRecord {...props} />;
}

const title = '联系不上客户';

/**
 * Withdrawing is offered for `SUBMITTED` alone; other statuses show the record without a bottom
 * bar. A withdrawal closes the page, since the incident passed in describes the state before it.
 */
function IncidentRecord({ orderId, incident }: WorkerCustomerUnreachablePageProps) {
  const route = useRoute();
  return (
    <CorvanePage
      appBar={<CorvaneAppBar title={title} />}
      className={orderPageStyles.sections}
      bottomBar={
        incident.status === 'SUBMITTED' && (
          <CorvaneBottomActionBar>
            <WorkerWithdrawUnreachableButton
              orderId={orderId}
              incidentId={incident.id}
              enabled
              onWithdrawn={() => route.close()}
            />
          </CorvaneBottomActionBar>
        )
      }
    >
      <WorkerCustomerUnreachableRecord incident={incident} />
    </CorvanePage>
  );
}

/** The technician waits, and gathers what shows that they tried to reach the customer. */
function IncidentWait({ orderId, incident }: WorkerCustomerUnreachablePageProps) {
  const route = useRoute();
  const providers = useProviders();
  const { policy, waitDeadlineAt, workerFeePlan } = incident;
  // Both limits come with the incident's policy, so hints, counter and button have to use these
  // and no fixed numbers.
  const minimum = policy.customerUnreachableEvidenceMinCount;
  const maximum = policy.customerUnreachableEvidenceMaxCount;

  // Measured by the server's time and not the phone's clock, which the technician could have set
  // differently. The deadline itself counts as over: with 10:00:00, the wait ends at 10:00:00
  // sharp.
  const isOver = useValue(serverTimeProvider, (now) => now >= waitDeadlineAt);
  // `shared` is true here and false on the arrival page, so the two ask for different checks of
  // the same order.
  const locationProvider = workerLocationCheckProvider({ orderId, shared: true });
  const location = useValue(locationProvider);
  // Looks the place up on opening. As on the arrival page, this relies on equal arguments giving
  // the same provider.
  useEffect(() => void providers.notifier(locationProvider).locate(), [providers, locationProvider]);

  // Starts from the text the incident already holds. It is read at the first render only, so a
  // newer incident doesn't overwrite what is being typed.
  const [description, setDescription] = useState(incident.description ?? '');
  const photos = useFormPhotos({
    maximum,
    overflowText: `最多上传 ${maximum} 张图片凭证`,
    maximumSide: 2200,
    quality: 86,
    cameraPurpose: '用于拍摄联系不到用户时的现场凭证，并随异常说明上传供平台核查。拒绝后可从相册选择凭证。',
    showFailure: showWorkerOrderFailure,
  });
  // Asks for the source first, then opens the album or the camera. A dismissed sheet matches
  // neither value and adds nothing, and neither does a source whose function is absent at that
  // moment.
  const addPhotos = async () => {
    const source = await showCorvaneCupertinoActionSheet(
      route,
      [
        { value: 'camera', label: '拍照' },
        { value: 'album', label: '从相册选择' },
      ],
      { title: '添加图片凭证' },
    );
    if (source === 'album') photos.pick?.();
    if (source === 'camera') photos.take?.();
  };

  const count = photos.paths.length;
  const about = { orderId, incidentId: incident.id };
  // Always asks before sending, unlike the arrival, since the technician should see the fee
  // amounts first. The description is trimmed, so blanks go out as an empty string.
  const submission = useVisitStep(() => ({
    question: questionAbout(location, workerFeePlan),
    send: () =>
      submitEvidence(providers, { ...about, filePaths: photos.paths, description: description.trim() }),
    doneText: '已提交平台审核',
  }));
  // Needs neither the end of the wait nor any photos, as the customer may turn up at any moment.
  // It can't be undone, as its question says, hence the explicit “暂不确认”.
  const reunion = useVisitStep(() => ({
    question: {
      title: '确认客户已恢复联系？',
      message: '请确认您已与客户取得联系。确认后，本次客户失联处理将结束，且无法撤销。',
      confirmLabel: '确认',
      cancelLabel: '暂不确认',
    },
    send: () => endWaiting(providers, about),
    doneText: '客户失联处理已结束，可以继续服务',
  }));
  // Either step locks both buttons and the fields, because the two end the same incident in
  // opposite ways.
  const isBusy = submission.isBusy || reunion.isBusy;
  // With a minimum of 2, one photo keeps the button off even after the deadline, and two release
  // it unless more are still being picked.
  const canSubmit = isOver && count >= minimum && !photos.isPicking;
  return (
    <CorvanePage
      appBar={<CorvaneAppBar title={title} />}
      className={orderPageStyles.sections}
      bottomBar={
        <CorvaneBottomActionBar>
          <CorvaneText as="p" variant="secondary" className={barStyles.hint}>
            {submissionHint(isOver, minimum - count)}
          </CorvaneText>
          <div className={barStyles.steps}>
            <CorvaneButton
              type="outlined"
              size="large"
              label="客户已联系"
              onPressed={isBusy ? undefined : reunion.run}
            />
            <CorvaneButton
              size="large"
              label="提交平台审核"
              loading={submission.isBusy}
              onPressed={canSubmit && !isBusy ? submission.run : undefined}
            />
          </div>
        </CorvaneBottomActionBar>
      }
    >
      <IncidentWaitingCard incident={incident} isOver={isOver} />
      <CorvaneSurfaceCard padding={16}>
        <WorkerFeePlanAmounts plan={workerFeePlan} preview showCustomerDeduction />
      </CorvaneSurfaceCard>
      <IncidentLocationCard
        location={location}
        onRelocate={
          isBusy ? undefined : () => void providers.notifier(locationProvider).locate({ force: true })
        }
      />
      <CorvaneSurfaceCard padding={16}>
        <FulfillmentSectionTitle title="联系凭证" trailing={`${count}/${maximum}`} />
        <CorvaneText as="p" variant="secondary" className={styles.advice}>
          至少上传 {minimum} 张电话拨打记录或聊天截图
        </CorvaneText>
        <CorvaneUploadGrid
          images={photos.files}
          maxCount={maximum}
          onAdd={photos.isPicking ? undefined : () => void addPhotos()}
          onRemove={photos.remove}
          enabled={!isBusy}
        />
      </CorvaneSurfaceCard>
      <CorvaneSurfaceCard padding={16}>
        <FulfillmentSectionTitle title="情况说明" trailing="选填" />
        <CorvaneTextarea
          value={description}
          onChanged={setDescription}
          hint="例如：已多次拨打电话，客户未接听，正在服务地址等待。"
          maxLength={1000}
          minLines={3}
          maxLines={6}
          enabled={!isBusy}
        />
      </CorvaneSurfaceCard>
    </CorvanePage>
  );
}

/**
 * `missing` is the minimum less the count and may be negative: 2 − 1 asks for 1 more photo, while
 * 2 − 3 gives −1 and no hint. Before the deadline the wait is named first, however many photos
 * there are.
 */
function submissionHint(isOver: boolean, missing: number) {
  if (!isOver) return '等待结束并备齐凭证后，可提交平台审核';
  return missing > 0 ? `还需上传 ${missing} 张联系凭证` : undefined;
}

/** The review decides: the place is no obstacle, but the technician is warned. */
function questionAbout(
  location: WorkerLocationCheck,
  plan: WorkerUnreachableFeePlanModel | undefined,
): VisitQuestion {
  // Decides the title and the buttons as well as the extra paragraph, so a warning can't appear
  // under the plain “确认提交审核？”.
  const warning = warningAbout(location);
  // The fee amounts stand in both versions of the question; the warning goes above them.
  const message = (
    <div className={styles.question}>
      {warning && <p>{warning}</p>}
      <WorkerFeePlanAmounts plan={plan} />
    </div>
  );
  // A doubtful location offers “再检查一下” as the way back, so the technician can locate again before
  // sending.
  return warning
    ? { title: '位置提示', message, confirmLabel: '仍然提交', cancelLabel: '再检查一下' }
    : { title: '确认提交审核？', message, confirmLabel: '确认提交' };
}

/**
 * Tells three cases apart: no check warns that there is no valid location, a check within range
 * gives no warning, and one out of range names distance and radius. None of them stops the
 * submission.
 */
function warningAbout({ check }: WorkerLocationCheck) {
  if (!check) {
    return '暂未获取有效位置，仍可提交联系凭证供平台核验。请确认你已在客户服务地址等待。';
  }
  // Has to come after the test for a missing check, which would otherwise pass as no warning or
  // fail on reading `withinRange`.
  if (check.withinRange) return undefined;
  const distance = placeDistanceText(check.distanceMeters, { gap: ' ' });
  return `当前定位距离服务地址约 ${distance}，超出 ${check.allowedRadiusMeters} 米范围。定位可能存在偏差，仍可提交平台核验。`;
}
