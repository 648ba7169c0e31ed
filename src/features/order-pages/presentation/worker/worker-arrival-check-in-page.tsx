/*
 * Collects a technician's proof of arrival and sends it. The location is looked up as soon as the
 * page opens, while photos and a remark are gathered by hand. Sending takes at least one photo and
 * a finished look-up, but not a successful one: a missing or distant location only adds a question
 * before the request. While the request runs, the photos, the remark and the location check are
 * locked.
 */
import { useEffect, useState } from 'react';
import type { FulfillmentOrderModel } from '#api/fulfillment-order-models.ts';
import {
  confirmArrival,
  type WorkerLocationCheck,
  workerLocationCheckProvider,
} from '#features/orders/providers.ts';
import { useProviders, useValue } from '#runtime/providers/index.ts';
import { placeDistanceText } from '#shared/format/distances.ts';
import { useFormPhotos } from '#shared/presentation/use-form-photos.ts';
import { CorvaneAppBar } from '#shared/ui/bars/corvane-app-bar.tsx';
import { CorvaneBottomActionBar } from '#shared/ui/bars/corvane-bottom-action-bar.tsx';
import { CorvanePage } from '#shared/ui/bars/corvane-page.tsx';
import { CorvaneButton } from '#shared/ui/buttons/corvane-button.tsx';
import { CorvaneTextarea } from '#shared/ui/forms/corvane-textarea.tsx';
import orderPageStyles from '#shared/ui/orders/order-page.module.css';
import { CorvaneSurfaceCard } from '#shared/ui/surfaces/corvane-surface-card.tsx';
import { CorvaneText } from '#shared/ui/text/corvane-text.tsx';
import { ArrivalLocationStatusCard } from './arrival-location-status-card.tsx';
import { ArrivalPhotos, maximumArrivalPhotos } from './arrival-photos.tsx';
import { FulfillmentSectionTitle } from './fulfillment-section-title.tsx';
import { useVisitStep, type VisitQuestion } from './use-visit-step.ts';
import { showWorkerOrderFailure } from './worker-order-failure.ts';
import styles from './worker-step-bar.module.css';

/** Where a technician shows that they stand at the customer's door: by their place, and by photos. */
export function WorkerArrivalCheckInPage({ order }: { order: FulfillmentOrderModel }) {
  const providers = useProviders();
  // Made anew at each render, yet listed among the effect's dependencies below: equal arguments
  // must give the same provider, or the effect would locate again after each render.
  const locationProvider = workerLocationCheckProvider({ orderId: order.id, shared: false });
  const location = useValue(locationProvider);
  // Behind the card's button with `force` set, whereas the first look-up on opening goes without
  // it.
  const locate = (force: boolean) => void providers.notifier(locationProvider).locate({ force });
  useEffect(() => void providers.notifier(locationProvider).locate(), [providers, locationProvider]);

  const [remark, setRemark] = useState('');
  const photos = useFormPhotos({
    maximum: maximumArrivalPhotos,
    maximumSide: 1600,
    quality: 78,
    cameraPurpose: '用于拍摄到达服务地点的打卡凭证，并在你确认后上传用于履约核验。拒绝后无法拍摄打卡照片。',
    showFailure: showWorkerOrderFailure,
  });
  // The question follows from the location: none within range, so the step needs no extra answer.
  // Sending uses the photos' file paths and the trimmed remark; a remark of blanks goes out as an
  // empty string.
  const arrival = useVisitStep(() => ({
    question: questionAbout(location),
    send: () =>
      confirmArrival(providers, { orderId: order.id, filePaths: photos.paths, remark: remark.trim() }),
    doneText: '已确认到达',
  }));
  const isSubmitting = arrival.isRunning;

  // Settled means that there is a result, or that the look-up has ended in an error. Before the
  // first look-up begins there is neither, so this is false. A check already held counts even
  // while a new look-up runs.
  const isSettled = location.check !== undefined || (!location.locating && location.error !== undefined);
  const count = photos.paths.length;
  // Photos still being picked hold the button back, so that a request can't go out without them.
  const canSubmit = count > 0 && isSettled && !photos.isPicking;
  return (
    <CorvanePage
      appBar={<CorvaneAppBar title="确认到达" />}
      className={orderPageStyles.sections}
      bottomBar={
        <CorvaneBottomActionBar>
          <CorvaneButton
            size="large"
            expand
            label="提交凭证并确认到达"
            loading={isSubmitting}
            onPressed={canSubmit ? arrival.run : undefined}
          />
          <CorvaneText as="p" variant="secondary" className={styles.footnote}>
            {submissionHint(count, isSettled)}
          </CorvaneText>
        </CorvaneBottomActionBar>
      }
    >
      <ArrivalLocationStatusCard
        order={order}
        location={location}
        onRelocate={isSubmitting ? undefined : () => locate(true)}
      />
      <ArrivalPhotos
        photos={photos.files}
        onTake={isSubmitting ? undefined : photos.take}
        onRemove={isSubmitting ? undefined : photos.remove}
      />
      <CorvaneSurfaceCard padding={16}>
        <FulfillmentSectionTitle icon="note" title="现场备注" suffix="（选填）" />
        <CorvaneTextarea
          value={remark}
          onChanged={setRemark}
          hint="如门牌不清晰、入口位置特殊等…"
          maxLength={200}
          minLines={3}
          maxLines={5}
          enabled={!isSubmitting}
        />
      </CorvaneSurfaceCard>
    </CorvanePage>
  );
}

/**
 * The missing photo is named first, whatever the location's state. With 2 photos and an unfinished
 * look-up it reads “已添加 2 张照片，正在核对到达位置”.
 */
function submissionHint(count: number, isSettled: boolean) {
  if (count === 0) return '上传至少 1 张照片后可提交';
  return `已添加 ${count} 张照片，${isSettled ? '请确认已到达服务地址' : '正在核对到达位置'}`;
}

/** The backend judges the place: being out of range is no obstacle, but the technician is asked. */
function questionAbout({ check }: WorkerLocationCheck): VisitQuestion | undefined {
  // Takes the verdict that came with the check, without comparing distance and radius again. No
  // check at all falls through to the question as well.
  if (check?.withinRange) return undefined;
  // Two cases: a check out of range names the distance and the permitted radius, and no check says
  // that the photos will be sent alone.
  const message = check
    ? `当前定位距离服务地址约 ${placeDistanceText(check.distanceMeters, { gap: ' ' })}，超出 ${check.allowedRadiusMeters} 米服务范围。定位可能存在偏差，请确认已到达客户服务地址。`
    : '履约位置暂未同步，将仅提交现场照片。请确认已到达客户服务地址。';
  return { title: '到达位置提示', message, confirmLabel: '仍然提交' };
}
