/*
 * Renders one form for both kinds of submission, looking up the noun, categories, picture limit
 * and failure text in `forms` by `kind`. The category and the text are held in state here, the
 * pictures by `useFormPhotos`. On sending, these are gathered into one `PortalEntry` and handed to
 * the caller's `submit`, so the page itself knows nothing of where it goes. Only when that promise
 * resolves does the route close with true.
 */
import { useState } from 'react';
import { useRoute } from '#runtime/navigation/index.ts';
import { type Providers, useProviders } from '#runtime/providers/index.ts';
import { useFormPhotos } from '#shared/presentation/use-form-photos.ts';
import { CorvaneAppBar } from '#shared/ui/bars/corvane-app-bar.tsx';
import { CorvanePage } from '#shared/ui/bars/corvane-page.tsx';
import { useAction } from '#shared/ui/buttons/use-action.ts';
import { CorvaneText } from '#shared/ui/text/corvane-text.tsx';
import { requestToast } from '#shared/ui/toast/failure-toast.ts';
import { submissionRefusal } from '../domain/feedback-texts.ts';
import { CorvaneFeedbackForm } from './corvane-feedback-form.tsx';
import { CorvaneFeedbackStyle } from './corvane-feedback-style.ts';

export interface PortalSubmission {
  readonly kind: 'feedback' | 'report';
  readonly title: string;
  /** The line that names whom or what it is about, if that is given. */
  readonly subtitle?: string;
  /** What helps the platform to look into it. */
  readonly hint: string;
  /** Sends what the person filled in; a failure keeps the form open. */
  submit(providers: Providers, entry: PortalEntry): Promise<unknown>;
}

interface PortalEntry {
  readonly category: string;
  readonly description: string;
  readonly filePaths: readonly string[];
}

/**
 * For a report both halves of a category pair are the same label, while a feedback pairs a code
 * such as 'BUG' with its label.
 */
const forms = {
  feedback: {
    noun: '反馈',
    imageLimit: 3,
    categories: [
      ['BUG', '功能异常'],
      ['SUGGESTION', '产品建议'],
      ['COMPLAINT', '投诉'],
      ['OTHER', '其他'],
    ],
    failure: '操作失败，请稍后重试',
  },
  report: {
    noun: '举报',
    imageLimit: 6,
    categories: ['辱骂骚扰', '广告诈骗', '服务问题', '其他'].map((label) => [label, label] as const),
    failure: '举报提交失败，请稍后重试',
  },
} as const;

/** The form for a feedback or a report, with pictures. */
export function PortalSubmissionPage({ kind, title, subtitle, hint, submit }: PortalSubmission) {
  const route = useRoute<boolean>();
  const providers = useProviders();
  const [category, setCategory] = useState('');
  const [content, setContent] = useState('');
  const { noun, imageLimit, categories, failure } = forms[kind];
  // The limit goes to this hook and to the form from the same entry of `forms`, so the two agree.
  // A feedback allows 3, which makes the overflow text "最多上传 3 张反馈图片".
  const photos = useFormPhotos({
    maximum: imageLimit,
    overflowText: `最多上传 ${imageLimit} 张${noun}图片`,
    maximumSide: 2000,
    quality: 85,
  });
  // The form gets no `onSubmit` while pictures are being picked, so this doesn't start while
  // `photos.paths` may still change.
  const sending = useAction(async () => {
    const entry = { category, description: content.trim(), filePaths: photos.paths };
    // Awaited before the close: a rejection leaves the function here, and what was typed stays on
    // the screen.
    await submit(providers, entry);
    route.close(true);
  }, requestToast(failure));

  return (
    <CorvanePage appBar={<CorvaneAppBar title={title} />} backgroundColor={CorvaneFeedbackStyle.background}>
      <CorvaneFeedbackForm
        noun={noun}
        header={subtitle && <CorvaneText as="p">{subtitle}</CorvaneText>}
        categories={categories}
        selectedCategory={category}
        onCategorySelected={setCategory}
        content={content}
        onContentChanged={setContent}
        contentHint={hint}
        contentValidator={(text) => submissionRefusal(kind, text)}
        images={photos.files}
        imageLimit={imageLimit}
        onPickImages={photos.pick}
        onRemoveImage={photos.remove}
        submitting={sending.isBusy}
        onSubmit={photos.isPicking ? undefined : () => void sending.run()}
      />
    </CorvanePage>
  );
}
