/*
 * Starts a service on the strength of photos and a written reason where the customer can't supply
 * the code. The reason and the photo paths are checked when the button is pressed, then confirmed
 * in a dialog and sent through `startService` in place of a code. The visit step gets `onTaken`
 * from whoever opened the page, so that the opener can react once the service has begun.
 */
import { useState } from 'react';
import type { FulfillmentOrderModel } from '#api/fulfillment-order-models.ts';
import { startService, workerOrderChanges } from '#features/orders/providers.ts';
import { useProviders, useValue } from '#runtime/providers/index.ts';
import { useFormPhotos } from '#shared/presentation/use-form-photos.ts';
import { CorvaneAppBar } from '#shared/ui/bars/corvane-app-bar.tsx';
import { CorvaneBottomButton } from '#shared/ui/bars/corvane-bottom-action-bar.tsx';
import { CorvanePage } from '#shared/ui/bars/corvane-page.tsx';
import { CorvaneTextarea } from '#shared/ui/forms/corvane-textarea.tsx';
import { CorvaneUploadGrid } from '#shared/ui/images/corvane-upload-grid.tsx';
import orderPageStyles from '#shared/ui/orders/order-page.module.css';
import { CorvaneSurfaceCard } from '#shared/ui/surfaces/corvane-surface-card.tsx';
import { CorvaneText } from '#shared/ui/text/corvane-text.tsx';
import { FlowHeading } from './flow-heading.tsx';
import { FulfillmentSectionTitle } from './fulfillment-section-title.tsx';
import { useVisitStep } from './use-visit-step.ts';
import { showWorkerOrderFailure } from './worker-order-failure.ts';
import styles from './worker-start-service-exception-page.module.css';

/**
 * One limit for the picker, the grid and the counter in the section title, which have to agree.
 */
const maximumPhotos = 3;

interface WorkerStartServiceExceptionPageProps {
  order: FulfillmentOrderModel;
  onTaken: () => void;
}

/** Begins a service without the customer's code, with photos and a reason instead. */
export function WorkerStartServiceExceptionPage({ order, onTaken }: WorkerStartServiceExceptionPageProps) {
  const providers = useProviders();
  // Defined while any change to this order runs; it locks the photos and the text so that they
  // can't drift from what is being sent.
  const isSending = useValue(workerOrderChanges({ orderId: order.id })) !== undefined;
  const [reason, setReason] = useState('');
  // Holds the chosen photos in two forms: `files` feed the grid and the counter, `paths` are what
  // is checked and uploaded. Failures while taking them are shown the same way as those of other
  // order steps.
  const photos = useFormPhotos({
    maximum: maximumPhotos,
    maximumSide: 1600,
    quality: 78,
    cameraPurpose: '用于拍摄无法开始服务的现场凭证，并在提交异常说明时上传供平台核查。拒绝后无法拍摄凭证。',
    showFailure: showWorkerOrderFailure,
  });
  // Checks run in order and the first failure is the one shown: with neither text nor photo, the
  // technician hears about the text first. Nothing is asked or sent until both pass.
  const start = useVisitStep(
    () => {
      // Blanks at the ends don't count towards the minimum of two characters, and aren't sent.
      const exceptionReason = reason.trim();
      if (exceptionReason.length < 2) return '请说明客户无法获取服务码的原因';
      if (photos.paths.length === 0) return '请至少上传1张现场照片';
      return {
        question: {
          title: '无服务码开始服务？',
          message: '提交后将直接开始服务并计时。现场照片和说明会作为履约凭证，虚假提交可能受到平台处罚。',
          confirmLabel: '确认开始',
        },
        // `startService` also serves the page with the code. There `start` carries `serviceCode`;
        // here it carries the reason and the files.
        send: () =>
          startService(providers, {
            orderId: order.id,
            start: { exceptionReason, filePaths: photos.paths },
          }),
        doneText: '服务已开始',
      };
    },
    { onTaken },
  );
  // The button is off while a photo is being picked, as submitting at that moment would leave that
  // photo out. Missing input doesn't disable it: pressing then tells what is lacking.
  return (
    <CorvanePage
      appBar={<CorvaneAppBar title="客户无法获取服务码" />}
      className={orderPageStyles.sections}
      bottomBar={
        <CorvaneBottomButton
          label="提交凭证并开始服务"
          loading={isSending}
          onPressed={photos.isPicking ? undefined : start.run}
        />
      }
    >
      <CorvaneSurfaceCard padding={16} className={styles.form}>
        <FlowHeading
          title="提交现场凭证"
          text="仅用于客户手机没电、网络异常等客观情况。提交后无需平台审核，将直接开始服务并计时。"
        />
        <CorvaneText as="p" variant="body" className={styles.notice}>
          请确认客户已当面同意开始服务
        </CorvaneText>
        <div>
          <FulfillmentSectionTitle title="现场照片" trailing={`${photos.files.length}/${maximumPhotos}`} />
          <CorvaneUploadGrid
            images={photos.files}
            maxCount={maximumPhotos}
            onAdd={photos.take}
            onRemove={photos.remove}
            enabled={!isSending}
          />
        </div>
        <CorvaneTextarea
          label="情况说明"
          value={reason}
          onChanged={setReason}
          hint="例如：客户手机没电，已当面确认开始服务"
          maxLength={500}
          minLines={3}
          maxLines={5}
          enabled={!isSending}
        />
      </CorvaneSurfaceCard>
    </CorvanePage>
  );
}
