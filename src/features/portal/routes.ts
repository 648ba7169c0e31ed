import type { PortalAudience } from '#api/portal-api.ts';
import { lazyPage, type Navigator } from '#runtime/navigation/index.ts';
import type { PortalSubmission } from './presentation/portal-submission-page.tsx';

const noticesPage = lazyPage(() =>
  import('./presentation/notices-page.tsx').then((module) => module.NoticesPage),
);
const feedbackListPage = lazyPage(() =>
  import('./presentation/feedback-list-page.tsx').then((module) => module.FeedbackListPage),
);
const reportListPage = lazyPage(() =>
  import('./presentation/report-list-page.tsx').then((module) => module.ReportListPage),
);
const refundOrdersPage = lazyPage(() =>
  import('./presentation/refund-orders-page.tsx').then((module) => module.RefundOrdersPage),
);
const submissionPage = lazyPage(() =>
  import('./presentation/portal-submission-page.tsx').then((module) => module.PortalSubmissionPage),
);

/** What the platform has told this account, and what it has told everybody. */
export const openNotices = (navigator: Navigator, audience: PortalAudience) =>
  navigator.push(noticesPage({ audience }), { name: 'notices' });

/** What a customer has sent to the platform: who was reported, which refunds are in dispute, what could be better. */
type SupportCentreSection = 'reports' | 'refunds' | 'feedback';

const sections = { reports: reportListPage, refunds: refundOrdersPage, feedback: feedbackListPage };

export const openSupportCentre = (navigator: Navigator, section: SupportCentreSection) =>
  navigator.push(sections[section]({}), { name: `supportCentre-${section}` });

/** The form for a feedback or a report; returns true once that is sent. */
export const openPortalSubmission = (navigator: Navigator, submission: PortalSubmission) =>
  navigator.push<boolean>(submissionPage(submission), { name: 'portalSubmission' });

/** The form in which somebody or something is reported to the platform; returns true once that is sent. */
export const openGeneralReport = (navigator: Navigator, report: Omit<PortalSubmission, 'kind'>) =>
  openPortalSubmission(navigator, { ...report, kind: 'report' });
