/*
 * Shows a customer's reports as cards, opens one in full, and starts a new one. The tabs, the list
 * and the create button come from `SupportRecordsPage`, which gets `reportListProvider` and a row
 * builder from here. Tapping a card pushes `ReportPage` with the report of that row, and the list
 * is invalidated afterwards. A new report goes through the general form, whose entry is completed
 * here before `createReport` sends it.
 */
import { useState } from 'react';
import type { PortalReportModel } from '#api/portal-models.ts';
import { type Navigator, useRoute } from '#runtime/navigation/index.ts';
import { type Providers, useProviders } from '#runtime/providers/index.ts';
import { CorvaneAppBar } from '#shared/ui/bars/corvane-app-bar.tsx';
import { CorvanePage } from '#shared/ui/bars/corvane-page.tsx';
import { CorvaneSurfaceCard } from '#shared/ui/surfaces/corvane-surface-card.tsx';
import { CorvaneText } from '#shared/ui/text/corvane-text.tsx';
import { createReport, reportListProvider } from '../application/feedback.ts';
import { openGeneralReport } from '../routes.ts';
import { AttachmentPictures } from './attachment-picture.tsx';
import { CorvaneFeedbackCard } from './corvane-feedback-card.tsx';
import { CorvaneFeedbackStyle } from './corvane-feedback-style.ts';
import texts from './record-texts.module.css';
import styles from './report-list-page.module.css';
import { SupportRecordsPage, thumbnailsOf } from './support-records.tsx';

/** Whom and what a customer has reported, and what came of it. */
export function ReportListPage() {
  // `reportRow` closes over the route and providers of the first render and is never rebuilt, so
  // don't let it read state that changes.
  const route = useRoute();
  const providers = useProviders();
  // The same function on every render keeps rows as they are.
  const [reportRow] = useState(() => (report: PortalReportModel) => (
    <CorvaneFeedbackCard
      isReport
      category={report.category}
      status={report.status}
      content={report.description}
      createdAt={report.createdAt}
      attachments={thumbnailsOf('report', report)}
      onTap={() => void openReport(route, providers, report)}
      testId={`report-${report.id}`}
    />
  ));
  return (
    <SupportRecordsPage
      title="举报列表"
      empty="暂无举报"
      answered={['HANDLED', '已处理']}
      listOf={reportListProvider}
      itemBuilder={reportRow}
      createLabel="提交举报"
      onCreate={() =>
        void openGeneralReport(route, {
          title: '提交举报',
          hint: '请填写相关人员昵称、发生时间、经过等线索，方便平台核查',
          // The form yields only category, description and file paths; the audience and the target
          // type are added here. They stand after the spread, so an entry can't override them.
          // `providers` is the one the form passes in, not the one of this page.
          submit: (providers, report) =>
            createReport(providers, { ...report, audience: 'customer', targetType: 'OTHER' }),
        })
      }
    />
  );
}

/**
 * The order matters: the push is awaited, so the list is invalidated after the pushed page has
 * finished, not while it opens. Callers drop the promise with `void`.
 */
async function openReport(navigator: Navigator, providers: Providers, report: PortalReportModel) {
  await navigator.push(<ReportPage report={report} />, { name: 'report' });
  // The platform may have decided meanwhile.
  providers.invalidate(reportListProvider);
}

/**
 * Draws the report it was given and loads nothing itself, so the texts stay as they were in the
 * row while the page is open.
 */
function ReportPage({ report }: { report: PortalReportModel }) {
  // The report's id is renamed because each attachment has an `id` too, and a picture needs both.
  // The default lets `resolution.trim()` run when there is no resolution. One of only spaces trims
  // to nothing and gets no result card, while any other is shown untrimmed.
  const { id: ownerId, category, status, description, attachments, resolution = '' } = report;
  return (
    <CorvanePage
      appBar={<CorvaneAppBar title="举报详情" />}
      backgroundColor={CorvaneFeedbackStyle.background}
      className={styles.page}
    >
      <CorvaneSurfaceCard padding={16} radius={16}>
        <div className={texts.heading}>
          <CorvaneText as="h2" variant="sectionTitle">
            {category}
          </CorvaneText>
          <CorvaneText variant="label" color="notice">
            {CorvaneFeedbackStyle.reportStatus(status)}
          </CorvaneText>
        </div>
        <CorvaneText as="p" className={texts.text}>
          {description}
        </CorvaneText>
        {attachments.length > 0 && (
          <AttachmentPictures attachments={attachments.map(({ id }) => ({ kind: 'report', ownerId, id }))} />
        )}
      </CorvaneSurfaceCard>
      {resolution.trim() && (
        <CorvaneSurfaceCard padding={16} radius={16}>
          <CorvaneText as="h2" variant="sectionTitle">
            处理结果
          </CorvaneText>
          <CorvaneText as="p" className={texts.text}>
            {resolution}
          </CorvaneText>
        </CorvaneSurfaceCard>
      )}
    </CorvanePage>
  );
}
