/** What other features and the app's root need of the platform's notices, and to report something to it. */
export { createReport } from './application/feedback.ts';
export { unreadNoticesProvider } from './application/notices.ts';
