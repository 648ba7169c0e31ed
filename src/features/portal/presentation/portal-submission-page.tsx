import { ApiConnectionException, ApiException } from '#api/client/errors.ts';
import { errorText } from '#core/errors/error-text.ts';
import type { PickedMedia } from '#core/media/album.ts';
import { useRoute } from '#runtime/navigation/index.ts';
import type { Form, Providers } from '#runtime/providers/index.ts';
import { type Draft, draftProvider } from '#shared/application/drafts.ts';
import { useDraft } from '#shared/application/use-draft.ts';
import { useDraftPhotos } from '#shared/presentation/use-draft-photos.ts';
import { CorvaneAppBar } from '#shared/ui/bars/corvane-app-bar.tsx';
import { CorvanePage } from '#shared/ui/bars/corvane-page.tsx';
import { useAction } from '#shared/ui/buttons/use-action.ts';
import { useStayWhile } from '#shared/ui/buttons/use-stay-while.ts';
import { LoadedPage } from '#shared/ui/states/loaded-page.tsx';
import { CorvaneText } from '#shared/ui/text/corvane-text.tsx';
import { CorvaneToast } from '#shared/ui/toast/corvane-toast.ts';
import { submissionRefusal } from '../domain/feedback-texts.ts';
import { CorvaneFeedbackForm } from './corvane-feedback-form.tsx';
import { CorvaneFeedbackStyle } from './corvane-feedback-style.ts';

export interface PortalSubmission {
  readonly kind: 'feedback' | 'report';
  readonly title: string;
  /** The id of whom or what it is about, if that is given, and the line that names it. */
  readonly about?: string;
  readonly subtitle?: string;
  /** What helps the platform to look into it. */
  readonly hint: string;
  /** Sends what the person filled in; a failure keeps the form open. */
  submit(providers: Providers, entry: PortalEntry, form: Form): Promise<unknown>;
}

interface PortalEntry {
  readonly category: string;
  readonly description: string;
  readonly filePaths: readonly string[];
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
    from={draftProvider(submission.kind, submission.about ?? '', blank, submission.subtitle)}
    failure="表单加载失败"
  >
    {(draft) => <SubmissionForm {...submission} draft={draft} />}
  </LoadedPage>
);

interface Writing {
  readonly category: string;
  readonly content: string;
  readonly photos: readonly PickedMedia[];
}
const blank: Writing = { category: '', content: '', photos: [] };

interface SubmissionFormProps extends PortalSubmission {
  draft: Draft<Writing>;
}

function SubmissionForm({ kind, title, subtitle, hint, submit, draft }: SubmissionFormProps) {
  const route = useRoute<boolean>();
  const form = useDraft(draft, () => route.close(true));
  const { category, content } = form.content;
  const { noun, imageLimit, categories, failure } = forms[kind];
  const photos = useDraftPhotos(form, {
    maximum: imageLimit,
    overflowText: `最多上传 ${imageLimit} 张${noun}图片`,
    maximumSide: 2000,
    quality: 85,
  });
  const sending = useAction(
    async () => {
      const entry = { category, description: content.trim(), filePaths: photos.paths };
      await form.send(submit, entry);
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
        onCategorySelected={(chosen) => form.change({ category: chosen })}
        content={content}
        onContentChanged={(text) => form.change({ content: text })}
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
