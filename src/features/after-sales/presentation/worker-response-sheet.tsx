import type { WorkerAfterSaleModel } from '#api/worker-after-sales-models.ts';
import { refundConsequence } from '#features/orders/domain/customer-after-sale-policy.ts';
import { type Navigator, useRoute, useStillHere } from '#runtime/navigation/index.ts';
import { OvertakenRun, type Providers } from '#runtime/providers/index.ts';
import {
  type Draft,
  draftProvider,
  nothingWritten,
  type TextWithPhotos,
} from '#shared/application/drafts.ts';
import { useDraft } from '#shared/application/use-draft.ts';
import { yuanText } from '#shared/format/money.ts';
import { useDraftPhotos } from '#shared/presentation/use-draft-photos.ts';
import { CorvaneButton } from '#shared/ui/buttons/corvane-button.tsx';
import { useAction } from '#shared/ui/buttons/use-action.ts';
import { useStayWhile } from '#shared/ui/buttons/use-stay-while.ts';
import { CorvaneTextarea } from '#shared/ui/forms/corvane-textarea.tsx';
import { CorvaneUploadGrid } from '#shared/ui/images/corvane-upload-grid.tsx';
import { CorvanePickerSheet } from '#shared/ui/pickers/corvane-picker-sheet.tsx';
import { CorvaneText } from '#shared/ui/text/corvane-text.tsx';
import {
  AfterSaleChangedError,
  answerAfterSale,
  answerable,
} from '../application/worker-after-sale-changes.ts';
import { showAfterSaleFailure } from './after-sale-failure.ts';
import styles from './worker-response-sheet.module.css';

type Decision = 'AGREE' | 'REJECT';

/** Lets a technician agree to a refund, or say why not. */
export async function openWorkerResponseSheet(
  navigator: Navigator,
  providers: Providers,
  afterSale: WorkerAfterSaleModel,
  decision: Decision,
) {
  const draft = await providers.outcome(draftProvider('refusal', afterSale.id, nothingWritten));
  await navigator.push(<WorkerResponseSheet afterSale={afterSale} decision={decision} draft={draft} />, {
    kind: 'sheet',
    name: 'workerAfterSaleResponse',
  });
}

const maximumPhotos = 6;

interface WorkerResponseSheetProps {
  afterSale: WorkerAfterSaleModel;
  decision: Decision;
  /** Is over with an agreement, too. */
  draft: Draft<TextWithPhotos>;
}

function WorkerResponseSheet({ afterSale, decision, draft }: WorkerResponseSheetProps) {
  const route = useRoute();
  const isStillHere = useStillHere();
  const isRejection = decision === 'REJECT';
  // The page behind shows the answer.
  const refusal = useDraft(draft, () => route.close());
  const photos = useDraftPhotos(refusal, {
    maximum: maximumPhotos,
    maximumSide: 2400,
    quality: 88,
    overflowText: `最多上传 ${maximumPhotos} 张图片凭证`,
  });
  const answer = useAction(async () => {
    try {
      const reason = isRejection
        ? { statement: refusal.content.text, filePaths: photos.paths }
        : { statement: '', filePaths: [] };
      await refusal.send(answerAfterSale, {
        afterSaleId: afterSale.id,
        seen: answerable(afterSale),
        answer: { decision, ...reason },
      });
      if (isStillHere()) route.close();
    } catch (error) {
      if (!(error instanceof AfterSaleChangedError || error instanceof OvertakenRun)) throw error;
      // The page behind shows the plan, or the answer, that stands now.
      showAfterSaleFailure(error);
      route.close();
    }
  }, showAfterSaleFailure);
  useStayWhile(answer.isBusy);

  const title = isRejection ? '拒绝退款' : '同意退款';
  return (
    <CorvanePickerSheet title={title}>
      <div className={styles.content}>
        <CorvaneText as="p" variant="secondary">
          {isRejection
            ? '请先与用户沟通，并填写协商结果或拒绝原因。用户仍可申请平台介入。'
            : `确认后将按用户申请金额 ${yuanText(afterSale.requestedRefundAmountCents)} 发起原路退款，提交后不可撤销。${refundConsequence(afterSale.orderStatusSnapshot ?? afterSale.order.status)}`}
        </CorvaneText>
        {isRejection && (
          <>
            <CorvaneTextarea
              value={refusal.content.text}
              onChanged={(text) => refusal.change({ text })}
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
      </div>
      <CorvaneButton
        size="large"
        expand
        destructive={isRejection}
        label={`确认${title}`}
        loading={answer.isBusy}
        onPressed={photos.isPicking ? undefined : answer.run}
      />
    </CorvanePickerSheet>
  );
}
