/*
 * Shows the feedback tabs, cards and form with sample data. The selected tab is real state but
 * does not filter the cards below it. The form is mounted twice, idle and while sending, and each
 * copy keeps its own category, text and pictures. Submitting writes the category code and the text
 * to that copy's outcome and sends nothing.
 */
import { useState } from 'react';
import { CorvaneFeedbackCard } from '#features/portal/presentation/corvane-feedback-card.tsx';
import { CorvaneFeedbackForm } from '#features/portal/presentation/corvane-feedback-form.tsx';
import { CorvaneFeedbackStatusTabs } from '#features/portal/presentation/corvane-feedback-status-tabs.tsx';
import { CorvaneFeedbackStyle } from '#features/portal/presentation/corvane-feedback-style.ts';
import { CorvaneImage } from '#shared/ui/images/corvane-image.tsx';
import hills from '../pictures/hills.svg?no-inline';
import moon from '../pictures/moon.svg?no-inline';
import tea from '../pictures/tea.svg?no-inline';
import { type KitSection, Sample, useOutcome } from './kit-page.tsx';

/**
 * The URLs double as React keys in the attachment list, so they must differ from one another. The
 * form also picks from here by position.
 */
const pictures = [hills, tea, moon];

/**
 * Pairs of the code kept in state and the label to display. The outcome after submitting shows the
 * code, for example BUG.
 */
const feedbackCategories = [
  ['BUG', '功能异常'],
  ['SUGGESTION', '产品建议'],
  ['COMPLAINT', '投诉'],
  ['OTHER', '其他'],
] as const;

/**
 * The undefined code stands for the tab without a status. The const assertion keeps the codes as
 * literals, from which the type of the selected tab is derived.
 */
const statusTabs = [
  [undefined, '全部'],
  ['OPEN', '处理中'],
  ['REPLIED', '已回复'],
  ['CLOSED', '已关闭'],
] as const;

function Form({ submitting = false }: { submitting?: boolean }) {
  const [category, setCategory] = useState('');
  const [content, setContent] = useState('');
  // The flag is read here on mount only. The sending copy starts with one picture, since a form
  // being sent would otherwise have none to show.
  const [images, setImages] = useState<string[]>(submitting ? [hills] : []);
  const [outcome, show] = useOutcome();
  // The box has a fixed height and is positioned, so absolutely placed parts of the form stay
  // inside it. Picking adds the picture at the current count: with one image present, index 1 adds
  // the tea picture. The limit of 3 matches the number of pictures, which keeps that index in
  // range. The validator trims first, so four characters surrounded by spaces still give the
  // message, and undefined means valid.
  return (
    <>
      <div style={{ position: 'relative', height: 640, background: CorvaneFeedbackStyle.background }}>
        <CorvaneFeedbackForm
          noun="反馈"
          categories={feedbackCategories}
          selectedCategory={category}
          onCategorySelected={setCategory}
          content={content}
          onContentChanged={setContent}
          contentHint="请详细描述您遇到的问题或建议…"
          contentValidator={(text) => (text.trim().length < 5 ? '请至少填写 5 个字' : undefined)}
          images={images}
          imageLimit={3}
          onPickImages={() => setImages([...images, `${pictures[images.length]}`])}
          onRemoveImage={(index) => setImages(images.filter((_, other) => other !== index))}
          submitting={submitting}
          onSubmit={() => show(`${category}：${content}`)}
        />
      </div>
      {outcome}
    </>
  );
}

function FeedbackPieces() {
  // The type is the union of the first elements of the tab pairs, so a new row in that table
  // widens it without a change here.
  const [status, setStatus] = useState<(typeof statusTabs)[number][0]>(undefined);
  // Months count from zero: the first two cards are dated 5 March 2026, 09:07, and the report 25
  // November 2026, 23:59. Together they cover one-digit and two-digit date parts. The report
  // passes its category as readable text where the feedback cards pass codes.
  return (
    <>
      <Sample name="CorvaneFeedbackStatusTabs" bare>
        <CorvaneFeedbackStatusTabs selected={status} onChanged={setStatus} options={statusTabs} />
      </Sample>
      <Sample name="CorvaneFeedbackCard: feedback with pictures, closed, a report" bare>
        <div style={{ display: 'grid', gap: 12 }}>
          <CorvaneFeedbackCard
            category="SUGGESTION"
            status="RESOLVED"
            content="希望能在预约时看到技师到达所需的时间，这样更容易安排自己的行程。现在要先付款才能看到预计的到达时间。"
            createdAt={new Date(2026, 2, 5, 9, 7)}
            attachments={pictures.map((picture) => (
              <CorvaneImage key={picture} image={picture} width={64} height={64} radius={8} />
            ))}
            onTap={() => {}}
          />
          <CorvaneFeedbackCard
            category="BUG"
            status="CLOSED"
            content="付款后页面没有更新"
            createdAt={new Date(2026, 2, 5, 9, 7)}
            onTap={() => {}}
          />
          <CorvaneFeedbackCard
            isReport
            category="广告诈骗"
            status="INVESTIGATING"
            content="对方要求加微信私下转账"
            createdAt={new Date(2026, 10, 25, 23, 59)}
            onTap={() => {}}
          />
        </div>
      </Sample>
      <Sample name="CorvaneFeedbackForm" bare>
        <Form />
      </Sample>
      <Sample name="the same, while it is sent" bare>
        <Form submitting />
      </Sample>
    </>
  );
}

export const feedbackSection: KitSection = { id: 'feedback', title: '反馈与举报', Pieces: FeedbackPieces };
