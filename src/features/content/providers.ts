/** What other features and the app's root need of what accounts show to everybody. */
export { accountHomepageProvider, setFollowing } from './application/account-homepage.ts';
export { publicPostsTimelineProvider } from './application/public-posts-timeline.ts';
export {
  accountContentRepositoryProvider,
  publicPostMediaUrlProvider,
} from './domain/account-content-repository.ts';
