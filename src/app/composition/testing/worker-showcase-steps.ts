/*
 * Steps in which a technician publishes posts, arranges the gallery and asks for profile changes.
 * A run notes what it started from or aims at in variables of the module, and the count of the
 * same step compares the backend with that note. The gallery steps share one note, so a count is
 * only meaningful right after its own run. The gallery upload also needs the picture file that the
 * post steps have written.
 */
import { workerProfileRepositoryProvider } from '#api/endpoints.ts';
import type { PostModel } from '#api/social-content-models.ts';
import { createPost, deletePost } from '#features/content/application/own-posts.ts';
import { accountContentRepositoryProvider } from '#features/content/providers.ts';
import {
  deleteGalleryImage,
  reorderGallery,
  uploadGalleryImage,
  workerGalleryProvider,
} from '#features/profile/application/worker-gallery.ts';
import {
  submitPublicProfileChange,
  uploadWorkerAvatar,
} from '#features/profile/application/worker-profile-changes.ts';
import { workerProfileFrom } from '#features/profile/domain/worker-profile.ts';
import { files } from '#platform/files/index.ts';
import type { Providers } from '#runtime/providers/index.ts';
import type { Step } from './step.ts';

const gallery = async (app: Providers) =>
  (await app.refresh(workerGalleryProvider)).items.map(({ id }) => id);
/**
 * Sees the first 20 posts only, so a post further back would count as absent.
 */
const ownPosts = async (app: Providers) =>
  (await app.read(accountContentRepositoryProvider).listOwnPosts({ page: 1, pageSize: 20 })).items;

const ownProfile = async (app: Providers) =>
  workerProfileFrom(await app.read(workerProfileRepositoryProvider).getProfile());

/**
 * Image ids as the latest gallery run noted them: the old list for an upload or a deletion, the
 * wanted one for a new order.
 */
let before: readonly string[] = [];
let post: PostModel | undefined;

/** What a technician shows to customers. */
export const workerShowcaseSteps: readonly Step[] = [
  {
    command: createPost,
    request: 'POST /account/posts',
    async run(app) {
      await files.write('street.jpg', 'a photo');
      await createPost(app, { content: '出门啦', paths: ['street.jpg'] });
    },
    times: async (app) => (await ownPosts(app)).filter(({ content }) => content === '出门啦').length,
    // Takes the first post, which assumes that the list starts with the newest.
    undo: async (app) => deletePost(app, (await ownPosts(app))[0]?.id ?? ''),
  },
  {
    command: deletePost,
    request: 'DELETE /account/posts/*',
    async run(app) {
      await files.write('street.jpg', 'a photo');
      // Created through the repository and not with the command, so that only the deletion is the
      // change in question.
      post = await app.read(accountContentRepositoryProvider).createPost('收工啦', ['street.jpg']);
      await deletePost(app, post.id);
    },
    // Gives 0 while the post is listed and 1 when it is gone. Before the first run there is no
    // post to look for, and the result is 1 as well.
    times: async (app) => Number((await ownPosts(app)).every(({ id }) => id !== post?.id)),
    mayRepeat: true,
  },
  {
    command: uploadGalleryImage,
    request: 'POST /worker/profile/gallery',
    async run(app) {
      before = await gallery(app);
      // The known ids are read anew for each try, which lets the command tell an image that has
      // arrived since from the older ones.
      await uploadGalleryImage(app, { path: 'street.jpg', knownIds: before });
    },
    times: async (app) => (await gallery(app)).length - before.length,
    looksBefore: true,
  },
  {
    command: reorderGallery,
    request: 'PATCH /worker/profile/gallery/order',
    async run(app) {
      // Images a, b, c are to become c, b, a. A gallery with fewer than two images would not
      // change.
      before = [...(await gallery(app))].reverse();
      await reorderGallery(app, before);
    },
    // Joining the ids compares their order too, not just which images there are.
    times: async (app) => Number((await gallery(app)).join() === before.join()),
    mayRepeat: true,
  },
  {
    command: deleteGalleryImage,
    request: 'DELETE /worker/profile/gallery/*',
    async run(app) {
      before = await gallery(app);
      await deleteGalleryImage(app, before[0] ?? '');
    },
    times: async (app) => before.length - (await gallery(app)).length,
  },
  {
    command: uploadWorkerAvatar,
    request: 'POST /worker/profile/avatar-change',
    async run(app) {
      await files.write('me.jpg', 'a photo');
      await uploadWorkerAvatar(app, 'me.jpg');
    },
    times: async (app) => Number((await ownProfile(app)).avatarReviewStatus === 'PENDING'),
    mayRepeat: true,
  },
  {
    command: submitPublicProfileChange,
    request: 'POST /worker/profile/public-profile-change',
    // Holds only the field that was edited, as the text typed into a form.
    run: (app) => submitPublicProfileChange(app, { touched: { heightCm: '166' } }),
    times: async (app) => Number((await ownProfile(app)).publicProfileReviewStatus === 'PENDING'),
    mayRepeat: true,
  },
];
