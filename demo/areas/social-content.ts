/*
 * Keeps posts, their comments, likes and pictures in memory and answers the routes over them. The
 * list starts with earlier posts and grows by uploads, which wait as PENDING until a timed review
 * or one of the actions decides. Feeds take the same path: newestFirst picks and sorts, answerPage
 * cuts the page, and describe shapes a post for the viewer who asks. Posts hold only media ids;
 * the bytes sit behind a separate map that the two picture routes read. Handlers and actions
 * change the same post objects in place, so a decision shows in the next answer.
 */
import { randomUUID } from 'node:crypto';
import { readFile } from 'node:fs/promises';
import { fileURLToPath } from 'node:url';
import type { Context } from 'hono';
import type { WireOf } from '#api/json/index.ts';
import type {
  PostCommentModel,
  PostCommentPageModel,
  PostLikes,
  PostModel,
  PostPageModel,
} from '#api/social-content-models.ts';
import type { Area } from '../area.ts';
import { Refusal, succeed } from '../envelope.ts';
import { pageOf } from '../page-of.ts';
import { comments as commentTexts, earlierPosts } from '../world/posts.ts';
import { reviewers } from '../world/reviews.ts';
import { technicians } from '../world/technicians.ts';
import { accountBlocks } from './account-blocks.ts';
import { type DemoAccount, sessions } from './sessions.ts';
import { timetable } from './timetable.ts';

/**
 * The seeded comments have no accountId. They therefore never count as the viewer's own, and
 * nobody can delete them through the route, which looks for the caller's id.
 */
interface Comment {
  readonly id: string;
  readonly author: { readonly displayName: string; readonly avatarUrl?: string };
  readonly accountId?: string;
  readonly content: string;
  readonly submittedAt: Date;
  status: 'PENDING' | 'PUBLISHED';
}

/**
 * The number of likes is likes.size plus earlierLikes: the set knows who liked since the start,
 * the number stands for likes without a name. Everything that shows a total has to add both.
 */
interface Post {
  readonly id: string;
  readonly accountId: string;
  readonly content: string;
  readonly submittedAt: Date;
  readonly media: readonly string[];
  /**
   * Oldest first. New comments are pushed to the end, and the comment route turns the list round.
   */
  readonly comments: Comment[];
  /** By account. */
  readonly likes: Set<string>;
  /** From before the start. */
  readonly earlierLikes: number;
  status: 'PENDING' | 'PUBLISHED' | 'REJECTED' | 'HIDDEN' | 'WITHDRAWN';
  publishedAt?: Date;
  reviewReason?: string;
  viewCount: number;
}

/**
 * The bytes come from a function, so a picture on disk is read only when somebody asks for it. An
 * uploaded one may answer the variant 'thumbnail' with a smaller file; the seeded ones ignore the
 * variant.
 */
interface Picture {
  readonly accountId: string;
  readonly type: string;
  bytes(variant: string | undefined): Promise<Uint8Array<ArrayBuffer>>;
}

const hour = 3_600_000;
/**
 * The same wait for posts and comments.
 */
const reviewTakesMs = 8_000;
const mostPictures = 9;
/**
 * Matches anywhere in the text; the last part is a 1 followed by ten more digits, also inside a
 * longer number. Without the g flag, test() keeps no position between calls, so one shared
 * expression is enough.
 */
const contactDetails = /微信|加我|二维码|1\d{10}/;

/**
 * Resolves against this module's own location, so the working directory of the process doesn't
 * matter.
 */
const pictureNamed = (name: string) =>
  readFile(fileURLToPath(new URL(`../media/posts/${name}.webp`, import.meta.url)));

/** What technicians show of their days, and what customers say to that. */
export const socialContent = {
  name: 'socialContent',
  open({ api, use }) {
    const { accountOf, accountNamed } = use(sessions);
    const { now, byItself } = use(timetable);
    const { expectNoBlock, haveBlock } = use(accountBlocks);
    const pictures = new Map<string, Picture>();
    // Stands in when a technician's account has no avatarUrl; describe asks the account first.
    const photoOf = new Map(technicians.map(({ accountId, photoUrl }) => [accountId, photoUrl]));
    // The empty array drops technicians without a photo, so the avatars cut from this list have no
    // gaps.
    const fans = technicians.flatMap(({ photoUrl }) => photoUrl ?? []);
    let copies = 1;

    // Hands the id back so that the media list of a post can be built in the same step that stores
    // its pictures.
    const keepPicture = (id: string, picture: Picture) => {
      pictures.set(id, picture);
      return id;
    };

    // The ids count from 1 in the order of earlierPosts, and describe reads that number back out
    // of them. Views are derived, so they are the same after each start: 10 likes at index 3 give
    // 10 * 9 + (111 % 90) = 111.
    const posts: Post[] = earlierPosts.map(({ accountId, hoursAgo, likeCount, text, ...post }, index) => {
      const at = new Date(now().getTime() - hoursAgo * hour);
      return {
        id: `post-${index + 1}`,
        accountId,
        content: text,
        submittedAt: at,
        publishedAt: at,
        status: 'PUBLISHED',
        media: post.pictures.map((name, place) =>
          keepPicture(`post-${index + 1}-${place + 1}`, {
            accountId,
            type: 'image/webp',
            // Copies the Buffer from readFile into an array with an ArrayBuffer of its own, as the
            // type of bytes demands.
            bytes: async () => new Uint8Array(await pictureNamed(name)),
          }),
        ),
        comments: earlierComments(index, at, now()),
        likes: new Set(),
        earlierLikes: likeCount,
        viewCount: likeCount * 9 + ((index * 37) % 90),
      };
    });

    // A waiting comment is visible to its author alone.
    const isSeenBy = ({ accountId, status }: Comment, viewerId: string) =>
      status === 'PUBLISHED' || accountId === viewerId;

    // Shapes a post for one viewer: isLiked and the number of own waiting comments depend on who
    // asks, while commentCount takes published comments only. The avatars begin with accounts that
    // liked since the start and are filled up from fans, five at most.
    const describe = (post: Post, viewerId: string): WireOf<typeof PostModel> => {
      const { id, content, status, media, likes, earlierLikes, viewCount, reviewReason } = post;
      const author = accountNamed(post.accountId);
      // The first number in the id chooses where the row of fans begins: post-7 with 12 earlier
      // likes shows fans 7 to 11. An id without digits gives 0. New posts have no earlier likes,
      // so their slice is empty wherever it begins.
      const first = Number(id.match(/\d+/)?.[0]) || 0;
      return {
        id,
        content,
        status,
        viewCount,
        reviewReason,
        likeCount: earlierLikes + likes.size,
        likeAvatarUrls: [
          ...[...likes].flatMap((accountId) => accountNamed(accountId)?.avatarUrl ?? []),
          ...fans.slice(first % 30, (first % 30) + Math.min(earlierLikes, 5)),
        ].slice(0, 5),
        isLiked: likes.has(viewerId),
        commentCount: post.comments.filter((comment) => comment.status === 'PUBLISHED').length,
        ownPendingCommentCount: post.comments.filter(
          ({ status, accountId }) => status === 'PENDING' && accountId === viewerId,
        ).length,
        publishedAt: post.publishedAt?.toISOString(),
        submittedAt: post.submittedAt.toISOString(),
        media: media.map((mediaId, sortOrder) => ({ id: mediaId, type: 'IMAGE', sortOrder })),
        author: {
          id: post.accountId,
          displayName: author?.name,
          avatarUrl: author?.avatarUrl ?? photoOf.get(post.accountId),
          isWorker: true,
        },
      };
    };

    // filter makes a new array, so sorting leaves the order of posts itself alone.
    const newestFirst = (isMeant: (post: Post) => boolean) =>
      posts.filter(isMeant).sort((one, other) => other.submittedAt.getTime() - one.submittedAt.getTime());

    const answerPage = (c: Context, list: readonly Post[], viewer: DemoAccount) =>
      succeed(c, pageOf(c, list, (post) => describe(post, viewer.id)) satisfies WireOf<typeof PostPageModel>);

    // The common feed: published posts, without those of authors where a block stands between them
    // and the viewer.
    api.get('/account/worker-posts', (c) => {
      const viewer = accountOf(c);
      const shown = newestFirst(
        ({ status, accountId }) => status === 'PUBLISHED' && !haveBlock(viewer.id, accountId),
      );
      // Repeats the whole feed for load. The first round keeps the real ids and later ones get a
      // suffix, post-4-copy-1, so ids stay distinct in the list. The spread is shallow: a copy
      // shares likes, comments and media with its original.
      const crowd = Array.from({ length: copies }, (_, copy) =>
        shown.map((post) => (copy === 0 ? post : { ...post, id: `${post.id}-copy-${copy}` })),
      ).flat();
      return answerPage(c, crowd, viewer);
    });
    // The author's own list has no filter on status, so waiting and rejected posts appear here,
    // the latter with their reviewReason.
    api.get('/account/posts', (c) => {
      const viewer = accountOf(c);
      return answerPage(
        c,
        newestFirst(({ accountId }) => accountId === viewer.id),
        viewer,
      );
    });
    api.get('/account/profiles/:accountId/posts', (c) => {
      const viewer = accountOf(c);
      const author = c.req.param('accountId');
      // Refuses before anything is listed; a block thus ends the request, where the common feed
      // merely leaves the author out.
      expectNoBlock(viewer.id, author);
      return answerPage(
        c,
        newestFirst(({ accountId, status }) => accountId === author && status === 'PUBLISHED'),
        viewer,
      );
    });

    // Cuts the suffix that the multiplied feed adds, so post-4-copy-2 leads to post-4, and likes
    // or comments on a copy reach the original.
    const named = (c: Context) => {
      const id = c.req.param('postId')?.replace(/-copy-\d+$/, '');
      const post = posts.find((candidate) => candidate.id === id);
      if (!post) throw new Refusal(404, 'POST_NOT_FOUND', '动态不存在或已删除');
      return post;
    };
    // For actions that need a post in public view. A post that isn't published is answered like a
    // missing one, even to its own author, who therefore can't like or comment on it while it
    // waits. The block check is skipped for one's own post.
    const publishedFor = (c: Context) => {
      const post = named(c);
      const { id } = accountOf(c);
      if (post.accountId !== id) expectNoBlock(id, post.accountId);
      if (post.status !== 'PUBLISHED') throw new Refusal(404, 'POST_NOT_FOUND', '动态不存在或已删除');
      return post;
    };
    // Somebody else's post gets the same 404 as an unknown id, so the answer doesn't tell that it
    // exists.
    const ownOf = (c: Context) => {
      const post = named(c);
      if (post.accountId !== accountOf(c).id) throw new Refusal(404, 'POST_NOT_FOUND', '动态不存在或已删除');
      return post;
    };
    const expectPhone = ({ phone }: DemoAccount) => {
      if (!phone) throw new Refusal(403, 'VERIFIED_PHONE_REQUIRED', '请先绑定手机号');
    };

    // Both decisions change the post in place, because the list, the timed review and the actions
    // hold the same object.
    const publish = (post: Post) => Object.assign(post, { status: 'PUBLISHED', publishedAt: now() });
    // The default text applies whenever no reason comes in, also when the reject action passes
    // undefined on.
    const reject = (post: Post, reviewReason = '请勿在动态中留下联系方式') =>
      Object.assign(post, { status: 'REJECTED', reviewReason });
    const review = (post: Post) => {
      // An action may have decided while the timer ran; without this line the timed review would
      // overturn it.
      if (post.status !== 'PENDING') return;
      if (contactDetails.test(post.content)) reject(post);
      else publish(post);
    };

    api.post('/account/posts', async (c) => {
      const author = accountOf(c);
      expectPhone(author);
      // With all: true a field sent several times arrives as an array, one sent once as a single
      // value. Wrapping and flattening below makes a list of both, and the File test drops plain
      // text values.
      const { content = '', files = [], thumbnails = [] } = await c.req.parseBody({ all: true });
      const uploaded = [files].flat().filter((file) => file instanceof File);
      // Matched with the pictures by position alone: the thumbnail at place 2 belongs to the
      // upload at place 2.
      const small = [thumbnails].flat().filter((file) => file instanceof File);
      // Checked before keepPicture runs, so a refused request leaves nothing in the map. 1 and 9
      // pictures pass, 0 and 10 don't.
      if (uploaded.length === 0 || uploaded.length > mostPictures) {
        throw new Refusal(422, 'POST_MEDIA_INVALID', `请上传 1 至 ${mostPictures} 张图片`);
      }
      const id = `post-${randomUUID()}`;
      const post: Post = {
        id,
        accountId: author.id,
        content: String(content),
        submittedAt: now(),
        status: 'PENDING',
        media: uploaded.map((file, place) =>
          keepPicture(`${id}-${place + 1}`, {
            accountId: author.id,
            type: file.type,
            // Falls back to the full picture when no thumbnail came at this place.
            bytes: async (variant) => {
              const wanted = (variant === 'thumbnail' && small[place]) || file;
              return new Uint8Array(await wanted.arrayBuffer());
            },
          }),
        ),
        comments: [],
        likes: new Set(),
        earlierLikes: 0,
        viewCount: 0,
      };
      posts.push(post);
      // Runs later and isn't awaited. Until then the post is already in the list, where approve
      // and reject can find it.
      byItself(reviewTakesMs, () => review(post));
      return succeed(c, describe(post, author.id));
    });
    api.delete('/account/posts/:postId', (c) => {
      // ownOf throws for an unknown or foreign post, so indexOf finds an entry here; a -1 would
      // make splice remove the last post instead. The public picture route stops serving the
      // post's pictures too, since it searches the remaining posts.
      posts.splice(posts.indexOf(ownOf(c)), 1);
      return succeed(c, {});
    });

    // One handler for both directions. The set makes repeats harmless: a second PUT doesn't count
    // twice, and a DELETE without a like changes nothing.
    api.on(['PUT', 'DELETE'], '/account/posts/:postId/like', (c) => {
      const post = publishedFor(c);
      const { id } = accountOf(c);
      if (c.req.method === 'PUT') post.likes.add(id);
      else post.likes.delete(id);
      const { likeCount, likeAvatarUrls } = describe(post, id);
      return succeed(c, {
        liked: post.likes.has(id),
        likeCount,
        likeAvatarUrls: likeAvatarUrls ?? [],
      } satisfies WireOf<typeof PostLikes>);
    });
    api.post('/account/posts/:postId/view', (c) => {
      const post = publishedFor(c);
      // Counts calls, not people: the same account raises it each time.
      post.viewCount += 1;
      return succeed(c, { viewCount: post.viewCount });
    });

    const describeComment = (comment: Comment, viewerId: string): WireOf<typeof PostCommentModel> => ({
      id: comment.id,
      author: comment.author,
      content: comment.content,
      submittedAt: comment.submittedAt.toISOString(),
      status: comment.status,
      isMine: comment.accountId === viewerId,
    });
    // filter returns a new array, so reverse turns that one and not the stored comments, which
    // have to stay oldest first.
    api.get('/account/posts/:postId/comments', (c) => {
      const { id } = accountOf(c);
      const newest = named(c)
        .comments.filter((comment) => isSeenBy(comment, id))
        .reverse();
      return succeed(
        c,
        pageOf(c, newest, (comment) => describeComment(comment, id)) satisfies WireOf<
          typeof PostCommentPageModel
        >,
      );
    });
    api.post('/account/posts/:postId/comments', async (c) => {
      const author = accountOf(c);
      expectPhone(author);
      const { content } = await c.req.json();
      const comment: Comment = {
        id: randomUUID(),
        author: { displayName: author.name, avatarUrl: author.avatarUrl },
        accountId: author.id,
        content,
        submittedAt: now(),
        status: 'PENDING',
      };
      // The lookup throws for a post that isn't available, and then neither the comment nor its
      // timer comes into being.
      publishedFor(c).comments.push(comment);
      // Comments become published by time alone; unlike posts, their text isn't tested.
      byItself(reviewTakesMs, () => {
        comment.status = 'PUBLISHED';
      });
      return succeed(c, describeComment(comment, author.id));
    });
    api.delete('/account/posts/:postId/comments/:commentId', (c) => {
      const { id } = accountOf(c);
      const { comments } = named(c);
      // Compares the author as well, so a foreign comment ends in the same 404 as a missing one.
      const place = comments.findIndex(
        (comment) => comment.id === c.req.param('commentId') && comment.accountId === id,
      );
      if (place < 0) throw new Refusal(404, 'COMMENT_NOT_FOUND', '评论不存在或已删除');
      comments.splice(place, 1);
      return succeed(c, {});
    });

    // The shared end of both picture routes, which differ in the test they pass in. An unknown
    // picture and a forbidden one get the same 404. The header lets the client's own cache keep
    // the bytes for 86400 seconds, a day, but no shared cache.
    const answerPicture = async (c: Context, isAllowed: (picture: Picture, mediaId: string) => boolean) => {
      const mediaId = c.req.param('mediaId') ?? '';
      const picture = pictures.get(mediaId);
      if (!picture || !isAllowed(picture, mediaId)) throw new Refusal(404, 'NOT_FOUND', '图片不存在');
      return c.body(await picture.bytes(c.req.query('variant')), 200, {
        'Content-Type': picture.type,
        'Cache-Control': 'private, max-age=86400',
      });
    };
    // Public means that a published post contains the picture at this moment; with a waiting or
    // rejected post it stays closed.
    api.get('/public/post-media/:mediaId/content', (c) =>
      answerPicture(c, (_, mediaId) =>
        posts.some(({ media, status }) => status === 'PUBLISHED' && media.includes(mediaId)),
      ),
    );
    // Lets authors see their pictures before the review, since only the owner is compared and not
    // the status.
    api.get('/account/post-media/:mediaId/content', (c) => {
      const { id } = accountOf(c);
      return answerPicture(c, ({ accountId }) => accountId === id);
    });

    // The newest waiting post, for the actions below. Nothing waiting is a mistake of the calling
    // code and not of a client, hence a plain Error instead of a Refusal.
    const waiting = (accountId: string) => {
      const post = newestFirst((one) => one.accountId === accountId && one.status === 'PENDING')[0];
      if (!post) throw new Error(`No post of ${accountId} waits for its review`);
      return post;
    };
    return {
      // Leaves out posts that aren't published, so the sum can drop when a post is deleted.
      likesOf: (author: string) =>
        posts
          .filter(({ accountId, status }) => accountId === author && status === 'PUBLISHED')
          .reduce((sum, { likes, earlierLikes }) => sum + likes.size + earlierLikes, 0),
      actions: {
        /** The platform has looked at somebody's newest post. */
        approve: (accountId: string) => void publish(waiting(accountId)),
        reject: (accountId: string, reason?: string) => void reject(waiting(accountId), reason),
        /** The platform has looked at all comments. */
        approveComments: () => {
          // Also covers comments whose timer is still running; that timer later sets the same
          // value again.
          for (const comment of posts.flatMap(({ comments }) => comments)) comment.status = 'PUBLISHED';
        },
        /** Somebody posts a picture that everybody sees at once. */
        post: (accountId: string, content: string, picture = 'cup-of-tea') => {
          // Goes straight to PUBLISHED with both dates set and starts no review. The returned id
          // lets the caller address the post.
          const id = `post-${randomUUID()}`;
          posts.push({
            id,
            accountId,
            content,
            submittedAt: now(),
            publishedAt: now(),
            status: 'PUBLISHED',
            media: [
              keepPicture(`${id}-1`, {
                accountId,
                type: 'image/webp',
                bytes: async () => new Uint8Array(await pictureNamed(picture)),
              }),
            ],
            comments: [],
            likes: new Set(),
            earlierLikes: 0,
            viewCount: 0,
          });
          return id;
        },
        /** Lets all posts come so many times, for whoever measures a long feed. */
        multiply: (times: number) => {
          // Affects the common feed only. 1 restores the plain feed and 0 empties it.
          copies = times;
        },
      },
    };
  },
} satisfies Area;

/** Another few below each post, the same after every start. */
function earlierComments(post: number, postedAt: Date, now: Date): Comment[] {
  // A fixed pattern that repeats after eight posts: the post at index 4 has no comments, the one
  // at index 9 has seven.
  const count = [3, 7, 1, 12, 0, 5, 2, 4][post % 8] ?? 0;
  const span = now.getTime() - postedAt.getTime();
  // Spreads the comments evenly between the post and now, without touching either end: three
  // comments in 8 hours come after 2, 4 and 6 hours. That also gives the oldest-first order that
  // the comment route relies on.
  return Array.from({ length: count }, (_, index) => {
    // Steps through texts and names by different offsets instead of chance. Comment 2 of post 1
    // picks 5 + 14 = 19 for the text and 20 for the reviewer, each wrapped by the length of its
    // list.
    const pick = post * 5 + index * 7;
    return {
      id: `comment-${post + 1}-${index + 1}`,
      author: { displayName: reviewers[(pick + post) % reviewers.length] ?? '' },
      content: commentTexts[pick % commentTexts.length] ?? '',
      submittedAt: new Date(postedAt.getTime() + (span * (index + 1)) / (count + 1)),
      status: 'PUBLISHED',
    };
  });
}
