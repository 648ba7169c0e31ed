/** What other features draw with, and the hooks that go with it. */
export { useContentReport, useContentReportLabel, useIsReported } from './presentation/use-content-report.ts';
