/*
 * Lists the feedback a customer has sent and leads to the two places one can go from there: the
 * thread of a tapped entry, and the form for a new one. The shared records page gets the provider
 * and a row builder and does the listing, while this code only maps a feedback to a card and a
 * submission to the call that creates it.
 */
import { useState } from 'react';
import type { PortalFeedbackModel } from '#api/portal-models.ts';
import { type Navigator, useRoute } from '#runtime/navigation/index.ts';
import { useProviders } from '#runtime/providers/index.ts';
import { createFeedback, feedbackListProvider } from '../application/feedback.ts';
import { feedbackSummary } from '../domain/feedback-texts.ts';
import { openPortalSubmission } from '../routes.ts';
import { CorvaneFeedbackCard } from './corvane-feedback-card.tsx';
import { openFeedbackThread } from './feedback-thread-page.tsx';
import { SupportRecordsPage, thumbnailsOf } from './support-records.tsx';

/** What a customer has written to the platform, and the way to write again. */
export function FeedbackListPage() {
  // The row builder below is made once, so it keeps the route and providers of the first render.
  const route = useRoute();
  const providers = useProviders();
  // The same function on every render keeps rows as they are.
  const [feedbackRow] = useState(() => (feedback: PortalFeedbackModel) => (
    <CorvaneFeedbackCard
      category={feedback.category}
      status={feedback.status}
      content={feedbackSummary(feedback)}
      createdAt={feedback.createdAt}
      attachments={thumbnailsOf('feedback', feedback)}
      onTap={() => void openFeedbackThread(route, providers, feedback)}
      testId={`feedback-${feedback.id}`}
    />
  ));
  return (
    <SupportRecordsPage
      title="反馈列表"
      empty="暂无反馈"
      answered={['REPLIED', '已回复']}
      listOf={feedbackListProvider}
      itemBuilder={feedbackRow}
      createLabel="提交反馈"
      onCreate={() => void writeFeedback(route)}
    />
  );
}

const writeFeedback = (navigator: Navigator) =>
  openPortalSubmission(navigator, {
    kind: 'feedback',
    title: '提交反馈',
    hint: '请详细描述您遇到的问题或建议…',
    // The form calls the text description, while createFeedback takes it as content. The other
    // fields are passed on unchanged.
    submit: (providers, { description: content, ...feedback }) =>
      createFeedback(providers, { ...feedback, content }),
  });
