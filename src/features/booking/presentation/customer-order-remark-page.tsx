/*
 * Opens a page for writing an order's remark, by typing or by tapping a phrase, and hands the text
 * back as the result of the route. The draft lives in the page's state, while earlier remarks come
 * from a provider and change through changeRemarks. Finishing records the remark first and closes
 * the route only after that, so a failed save leaves the page and the draft as they were.
 */
import { useState } from 'react';
import { type Navigator, useRoute } from '#runtime/navigation/index.ts';
import { useProviders, useValue } from '#runtime/providers/index.ts';
import { CorvaneAppBar } from '#shared/ui/bars/corvane-app-bar.tsx';
import { CorvanePage } from '#shared/ui/bars/corvane-page.tsx';
import { CorvaneButton } from '#shared/ui/buttons/corvane-button.tsx';
import { CorvaneCompactActionChip } from '#shared/ui/buttons/corvane-compact-action-chip.tsx';
import { useAction } from '#shared/ui/buttons/use-action.ts';
import { useStayWhile } from '#shared/ui/buttons/use-stay-while.ts';
import { CorvaneTextarea } from '#shared/ui/forms/corvane-textarea.tsx';
import { CorvaneCircularProgress } from '#shared/ui/states/corvane-circular-progress.tsx';
import { CorvaneSectionTitle } from '#shared/ui/surfaces/corvane-section-heading.tsx';
import { CorvaneText } from '#shared/ui/text/corvane-text.tsx';
import { CorvaneToast } from '#shared/ui/toast/corvane-toast.ts';
import { changeRemarks, customerOrderRemarksProvider } from '../application/customer-order-remarks.ts';
import { isRemarkTooLong, longestRemark, withPhrase } from '../domain/order-remark.ts';
import styles from './customer-order-remark-page.module.css';

const suggestions = ['服务前请先沟通', '请勿按门铃', '家中有宠物', '希望安静服务'];

/**
 * The 200 is written out instead of taken from longestRemark, so a change of that limit needs a
 * change here too.
 */
const sayTooLong = () => CorvaneToast.show('备注最多 200 字，请先删减内容');

/** Lets a customer write what they ask of the technician; returns nothing when they go back. */
export const editRemark = (navigator: Navigator, remark: string) =>
  navigator.push<string>(<CustomerOrderRemarkPage initialRemark={remark} />, { name: 'orderRemark' });

function CustomerOrderRemarkPage({ initialRemark }: { initialRemark: string }) {
  const route = useRoute<string>();
  const providers = useProviders();
  // The history section goes away only once the list is known to be empty. While it loads or after
  // it failed, the section stays, to give the spinner or the retry button a place.
  const history = useValue(customerOrderRemarksProvider);
  // Takes initialRemark at the first render only; after that the draft is the page's own until it
  // is finished.
  const [remark, setRemark] = useState(initialRemark);

  const finish = useAction(
    async () => {
      // Trimmed before the check, so spaces at the ends don't count towards the limit. A remark of
      // spaces alone becomes empty: it isn't added to the history, yet the page closes with it,
      // which a caller can tell from the undefined of going back.
      const text = remark.trim();
      if (isRemarkTooLong(text)) return sayTooLong();
      // Must be awaited before the close. If it rejects, the close is skipped and the customer can
      // try again with the same text.
      if (text) await changeRemarks(providers, { remark: text, remove: false });
      route.close(text);
    },
    () => CorvaneToast.show('备注保存失败，内容已保留，请检查网络后重试'),
  );
  // The parameter hides the draft of the same name: what is removed is an entry of the history,
  // and the text being written stays untouched.
  const remove = useAction(
    (remark: string) => changeRemarks(providers, { remark, remove: true }),
    () => CorvaneToast.show('删除失败，请检查网络后重试'),
  );
  const isSaving = finish.isBusy || remove.isBusy;
  useStayWhile(isSaving, '正在保存，请稍候');

  // Builds the longer text before storing it, so a phrase is added whole or not at all.
  const add = (phrase: string) => {
    const longer = withPhrase(remark, phrase);
    if (isRemarkTooLong(longer)) sayTooLong();
    else setRemark(longer);
  };
  // Serves the suggestions and the history alike, but only the history passes onDeleted. The
  // phrase is the key, so it must not occur twice in one row.
  const chip = (phrase: string, onDeleted?: () => void) => (
    <CorvaneCompactActionChip
      key={phrase}
      label={phrase}
      onPressed={isSaving ? undefined : () => add(phrase)}
      onDeleted={onDeleted}
      deleteTooltip="删除这条历史备注"
    />
  );

  return (
    <CorvanePage
      appBar={
        <CorvaneAppBar
          title="订单备注"
          actions={
            <CorvaneButton
              type="text"
              label="完成"
              foregroundColor="onSurface"
              loading={finish.isBusy}
              onPressed={isSaving ? undefined : () => void finish.run()}
            />
          }
        />
      }
      backgroundColor="surface"
      className={styles.content}
    >
      <CorvaneTextarea
        value={remark}
        onChanged={setRemark}
        hint="请填写您的要求"
        semanticLabel="订单备注"
        maxLength={longestRemark}
        minLines={5}
        maxLines={8}
        enabled={!isSaving}
        testId="orderRemarkInput"
      />
      <CorvaneText as="p" className={styles.note}>
        备注将在技师接单后展示，请勿填写手机号、详细地址或门禁密码。
      </CorvaneText>
      <CorvaneSectionTitle title="推荐标签" />
      <div className={styles.chips}>{suggestions.map((phrase) => chip(phrase))}</div>
      {(!history.hasValue || (history.value?.length ?? 0) > 0) && (
        <>
          <CorvaneSectionTitle title="历史备注" />
          {history.match({
            value: (entries) => (
              <div className={styles.chips}>
                {entries.map((entry) => chip(entry, () => void remove.run(entry)))}
              </div>
            ),
            error: () => (
              <CorvaneButton
                type="text"
                label="历史备注加载失败，点击重试"
                onPressed={isSaving ? undefined : () => providers.reset(customerOrderRemarksProvider)}
              />
            ),
            loading: () => (
              <div className={styles.loading}>
                <CorvaneCircularProgress size={24} />
              </div>
            ),
          })}
        </>
      )}
    </CorvanePage>
  );
}
