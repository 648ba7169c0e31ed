import type { ReactNode } from 'react';
import { putKeyboardAway } from '#runtime/put-keyboard-away.ts';
import { CorvaneBottomActionBar } from '#shared/ui/bars/corvane-bottom-action-bar.tsx';
import { CorvaneButton } from '#shared/ui/buttons/corvane-button.tsx';
import { CorvaneForm } from '#shared/ui/forms/corvane-form.tsx';
import { CorvaneTextarea } from '#shared/ui/forms/corvane-textarea.tsx';
import { useCorvaneForm } from '#shared/ui/forms/use-corvane-form.ts';
import type { Validator } from '#shared/ui/forms/use-form-field.ts';
import type { ImageSource } from '#shared/ui/images/image-source.ts';
import { CorvaneSurfaceCard } from '#shared/ui/surfaces/corvane-surface-card.tsx';
import styles from './corvane-feedback-form.module.css';
import { FeedbackCategoryField } from './feedback-category-field.tsx';
import { FeedbackImageSlots } from './feedback-image-slots.tsx';
import { RequiredLabel } from './required-label.tsx';

interface CorvaneFeedbackFormProps {
  /** What the person writes. */
  noun: '反馈' | '举报';
  /** Shown above the form. */
  header?: ReactNode;
  /** Each category with its label, in the order of the choices. */
  categories: readonly (readonly [category: string, label: string])[];
  /** Empty until one is chosen. */
  selectedCategory: string;
  onCategorySelected: (category: string) => void;
  content: string;
  onContentChanged: (content: string) => void;
  contentHint: string;
  contentValidator: Validator<string>;
  images: readonly ImageSource[];
  imageLimit: number;
  /** Opens the caller's picker. Without it no other image can be picked now. */
  onPickImages: (() => void) | undefined;
  onRemoveImage: (index: number) => void;
  /** While it is sent, nothing can be changed. */
  submitting: boolean;
  /** Everything that must be filled in is, and holds. Without it nothing can be sent yet. */
  onSubmit: (() => void) | undefined;
}

/** The whole page beneath the app bar on which someone writes a feedback or a report. */
export function CorvaneFeedbackForm({
  noun,
  header,
  categories,
  selectedCategory,
  onCategorySelected,
  content,
  onContentChanged,
  contentHint,
  contentValidator,
  images,
  imageLimit,
  onPickImages,
  onRemoveImage,
  submitting,
  onSubmit,
}: CorvaneFeedbackFormProps) {
  const form = useCorvaneForm();
  return (
    <CorvaneForm form={form} className={styles.form}>
      <div className={styles.fields} onTouchMove={putKeyboardAway}>
        {header}
        <FeedbackCategoryField
          label={`${noun}类型`}
          categories={categories}
          selected={selectedCategory}
          onSelected={submitting ? undefined : onCategorySelected}
        />
        <CorvaneSurfaceCard padding={16}>
          <RequiredLabel>{noun}内容</RequiredLabel>
          <div className={styles.content}>
            <CorvaneTextarea
              look="plain"
              value={content}
              onChanged={onContentChanged}
              hint={contentHint}
              semanticLabel={`${noun}内容`}
              maxLength={500}
              minLines={6}
              maxLines={8}
              enabled={!submitting}
              validator={contentValidator}
              testId="feedbackContent"
            />
          </div>
          <p className={styles.imagesLabel}>
            <strong>上传图片</strong>
            <small>（选填，最多 {imageLimit} 张）</small>
          </p>
          <FeedbackImageSlots
            noun={`${noun}图片`}
            images={images}
            limit={imageLimit}
            onPick={submitting ? undefined : onPickImages}
            onRemove={submitting ? undefined : onRemoveImage}
          />
        </CorvaneSurfaceCard>
      </div>
      <CorvaneBottomActionBar>
        <div className={styles.submit}>
          <CorvaneButton
            label={`提交${noun}`}
            size="large"
            expand
            loading={submitting}
            onPressed={onSubmit && (() => form.validate() && onSubmit())}
            testId="feedbackSubmit"
          />
        </div>
      </CorvaneBottomActionBar>
    </CorvaneForm>
  );
}
