/** What other features draw with, and the hooks that go with it. */
export { useContentReport, useContentReportLabel } from './presentation/use-content-report.ts';
