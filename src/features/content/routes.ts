import type { PickedMedia } from '#core/media/album.ts';
import { lazyPage, type Navigator } from '#runtime/navigation/index.ts';
import type { PostCommentsProps } from './presentation/post-comments-sheet.tsx';

/** The customer's tab 发现. */
export const customerPostFeedPage = lazyPage(() =>
  import('./presentation/customer-post-feed-page.tsx').then((module) => module.CustomerPostFeedPage),
);

/** Somebody whose public page can be opened, and what is known of them already. */
export interface PublicAccount {
  readonly id: string;
  readonly displayName?: string | undefined;
  readonly avatarUrl?: string | undefined;
  readonly introduction?: string | undefined;
}

const accountHomePage = lazyPage(() =>
  import('./presentation/customer-worker-home-page.tsx').then((module) => module.CustomerWorkerHomePage),
);

/** What a technician shows to everybody: who they are, and their posts. */
export const openAccountHome = (navigator: Navigator, account: PublicAccount) =>
  navigator.push(accountHomePage({ account }), { name: 'accountHome' });

const commentsSheet = lazyPage(() =>
  import('./presentation/post-comments-sheet.tsx').then((module) => module.PublicPostCommentsSheet),
);

/** All that people say below a post. */
export const openPostComments = (navigator: Navigator, comments: PostCommentsProps) =>
  navigator.push(commentsSheet(comments), { kind: 'sheet', name: 'postComments' });

const ownPostsPage = lazyPage(() =>
  import('./presentation/account-posts-page.tsx').then((module) => module.AccountPostsPage),
);

/** What the signed-in technician has posted. */
export const openOwnPosts = (navigator: Navigator) => navigator.push(ownPostsPage(), { name: 'ownPosts' });

const createPage = lazyPage(() =>
  import('./presentation/create-post-page.tsx').then((module) => module.CreatePostPage),
);

/** Lets a technician write about pictures that are picked already. */
export const openCreatePostPage = (navigator: Navigator, pictures: readonly PickedMedia[]) =>
  navigator.push(createPage({ pictures }), { name: 'createPost' });
