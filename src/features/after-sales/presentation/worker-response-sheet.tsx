/*
 * Opens a sheet in which a technician agrees to a customer's refund or refuses it. One component
 * serves both decisions: refusing adds a field for the reason and a grid for photos, agreeing
 * states the sum and what follows for the order. The answer goes through `answerAfterSale`, and
 * the sheet closes once that has succeeded or once the after-sale turns out to have moved on.
 */
import { useState } from 'react';
import type { WorkerAfterSaleModel } from '#api/worker-after-sales-models.ts';
import { refundConsequence } from '#features/orders/domain/customer-after-sale-policy.ts';
import { type Navigator, useRoute } from '#runtime/navigation/index.ts';
import { OvertakenRun, useProviders } from '#runtime/providers/index.ts';
import { yuanText } from '#shared/format/money.ts';
import { useFormPhotos } from '#shared/presentation/use-form-photos.ts';
import { CorvaneButton } from '#shared/ui/buttons/corvane-button.tsx';
import { useAction } from '#shared/ui/buttons/use-action.ts';
import { CorvaneTextarea } from '#shared/ui/forms/corvane-textarea.tsx';
import { CorvaneUploadGrid } from '#shared/ui/images/corvane-upload-grid.tsx';
import { CorvaneBottomSheet } from '#shared/ui/sheets/corvane-bottom-sheet.tsx';
import { CorvaneText } from '#shared/ui/text/corvane-text.tsx';
import { failureToast } from '#shared/ui/toast/failure-toast.ts';
import {
  AfterSaleChangedError,
  answerAfterSale,
  answerable,
} from '../application/worker-after-sale-changes.ts';

type Decision = 'AGREE' | 'REJECT';

/** Lets a technician agree to a refund, or say why not. */
export const openWorkerResponseSheet = (
  navigator: Navigator,
  afterSale: WorkerAfterSaleModel,
  decision: Decision,
) =>
  navigator.push(<WorkerResponseSheet afterSale={afterSale} decision={decision} />, {
    kind: 'sheet',
    name: 'workerAfterSaleResponse',
  });

/**
 * One limit for the picker, its overflow message and the grid, which have to agree.
 */
const maximumPhotos = 6;

interface WorkerResponseSheetProps {
  afterSale: WorkerAfterSaleModel;
  decision: Decision;
}

function WorkerResponseSheet({ afterSale, decision }: WorkerResponseSheetProps) {
  const providers = useProviders();
  const route = useRoute();
  const isRejection = decision === 'REJECT';
  const [statement, setStatement] = useState('');
  const photos = useFormPhotos({
    maximum: maximumPhotos,
    maximumSide: 2400,
    quality: 88,
    overflowText: `最多上传 ${maximumPhotos} 张图片凭证`,
  });
  // The sheet closes after the answer has been accepted, since a rejected promise skips
  // `route.close()`. On most failures it therefore stays open, with the text and the photos still
  // in place for another try.
  const answer = useAction(
    async () => {
      // `seen` is taken from the after-sale the sheet was opened with, so it stands for what the
      // technician had in view when deciding.
      await answerAfterSale(providers, {
        afterSaleId: afterSale.id,
        seen: answerable(afterSale),
        answer: { decision, statement, filePaths: photos.paths },
      });
      route.close();
    },
    failureToast(),
    {
      // Sending the same answer again makes no sense for these two errors, because it was meant
      // for a state that has been overtaken.
      onFailure(error) {
        // The page behind shows the plan, or the answer, that stands now.
        if (error instanceof AfterSaleChangedError || error instanceof OvertakenRun) route.close();
      },
    },
  );

  // Also forms the button's label, as in 确认拒绝退款. The button has no handler while photos are being
  // picked, as `photos.paths` would then be sent without them. For an agreement, the consequence
  // is told from the status stored with the after-sale, and from the order's current status if
  // none was stored.
  const title = isRejection ? '拒绝退款' : '同意退款';
  return (
    <CorvaneBottomSheet title={title} hasHandle>
      <CorvaneText as="p" variant="secondary">
        {isRejection
          ? '请先与用户沟通，并填写协商结果或拒绝原因。用户仍可申请平台介入。'
          : `确认后将按用户申请金额 ${yuanText(afterSale.requestedRefundAmountCents)} 发起原路退款，提交后不可撤销。${refundConsequence(afterSale.orderStatusSnapshot ?? afterSale.order.status)}`}
      </CorvaneText>
      {isRejection && (
        <>
          <CorvaneTextarea
            value={statement}
            onChanged={setStatement}
            hint="填写协商结果或拒绝原因"
            maxLength={1000}
            minLines={4}
            maxLines={7}
            enabled={!answer.isBusy}
          />
          <CorvaneUploadGrid
            images={photos.files}
            maxCount={maximumPhotos}
            onAdd={photos.pick}
            onRemove={photos.remove}
            enabled={!answer.isBusy}
          />
        </>
      )}
      <CorvaneButton
        size="large"
        expand
        destructive={isRejection}
        label={`确认${title}`}
        loading={answer.isBusy}
        onPressed={photos.isPicking ? undefined : answer.run}
      />
    </CorvaneBottomSheet>
  );
}
