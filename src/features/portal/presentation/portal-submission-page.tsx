import { ApiConnectionException, ApiException } from '#api/client/errors.ts';
import { errorText } from '#core/errors/error-text.ts';
import { useRoute } from '#runtime/navigation/index.ts';
import type { PhotoDraft } from '#shared/application/photo-drafts.ts';
import { useUnsavedForm } from '#shared/application/unsaved-forms.ts';
import { usePhotoDraft } from '#shared/presentation/use-photo-draft.ts';
import { CorvaneAppBar } from '#shared/ui/bars/corvane-app-bar.tsx';
import { CorvanePage } from '#shared/ui/bars/corvane-page.tsx';
import { useAction } from '#shared/ui/buttons/use-action.ts';
import { useStayWhile } from '#shared/ui/buttons/use-stay-while.ts';
import { LoadedPage } from '#shared/ui/states/loaded-page.tsx';
import { CorvaneText } from '#shared/ui/text/corvane-text.tsx';
import { CorvaneToast } from '#shared/ui/toast/corvane-toast.ts';
import { submissionFormProvider } from '../application/feedback.ts';
import { submissionRefusal } from '../domain/feedback-texts.ts';
import { CorvaneFeedbackForm } from './corvane-feedback-form.tsx';
import { CorvaneFeedbackStyle } from './corvane-feedback-style.ts';

export interface PortalSubmission {
  readonly kind: 'feedback' | 'report';
  readonly title: string;
  /** Who or what it is about. */
  readonly subtitle?: string;
  /** What helps the platform to look into it. */
  readonly hint: string;
  /** Sends what the person filled in; a failure keeps the form open. */
  submit(entry: {
    readonly category: string;
    readonly description: string;
    readonly filePaths: readonly string[];
  }): Promise<unknown>;
}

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
export const PortalSubmissionPage = (submission: PortalSubmission) => (
  <LoadedPage
    title={submission.title}
    from={submissionFormProvider({ kind: submission.kind, about: submission.subtitle ?? '' })}
    failure="表单加载失败"
  >
    {(opened) => <SubmissionForm {...submission} {...opened} />}
  </LoadedPage>
);

interface SubmissionFormProps extends PortalSubmission {
  typed: { readonly category: string; readonly content: string };
  /** The pictures, and what they are about. */
  begun: PhotoDraft;
}

function SubmissionForm({ kind, title, subtitle, hint, submit, typed, begun }: SubmissionFormProps) {
  const route = useRoute<boolean>();
  const { content: form, change, forget } = useUnsavedForm(kind, typed);
  const { category, content } = form;
  const { noun, imageLimit, categories, failure } = forms[kind];
  const { photos, forget: forgetPhotos } = usePhotoDraft({
    key: kind,
    begun,
    onFoundSent: () => route.close(true),
    maximum: imageLimit,
    overflowText: `最多上传 ${imageLimit} 张${noun}图片`,
    maximumSide: 2000,
    quality: 85,
  });
  const sending = useAction(
    async () => {
      await submit({
        category,
        description: content.trim(),
        filePaths: photos.paths,
      });
      forget();
      forgetPhotos();
      route.close(true);
    },
    (error) => CorvaneToast.info(errorText(error, failure, [ApiException, ApiConnectionException])),
  );
  useStayWhile(sending.isBusy);

  return (
    <CorvanePage appBar={<CorvaneAppBar title={title} />} backgroundColor={CorvaneFeedbackStyle.background}>
      <CorvaneFeedbackForm
        noun={noun}
        header={subtitle && <CorvaneText as="p">{subtitle}</CorvaneText>}
        categories={categories}
        selectedCategory={category}
        onCategorySelected={(chosen) => change({ category: chosen })}
        content={content}
        onContentChanged={(text) => change({ content: text })}
        contentHint={hint}
        contentValidator={(text) => submissionRefusal(kind, text)}
        images={photos.files}
        imageLimit={imageLimit}
        onPickImages={photos.pick}
        onRemoveImage={photos.remove}
        submitting={sending.isBusy || photos.isPicking}
        onSubmit={() => void sending.run()}
      />
    </CorvanePage>
  );
}
