import {
  boolean,
  lenient,
  list,
  listOfFitting,
  looseTimestamp,
  type ModelOf,
  mapped,
  optional,
  pageOf,
  property,
  record,
  text,
  timestamp,
  wholeNumber,
  withDefault,
} from './json/index.ts';
import { workerQualificationDisclosureModel } from './worker-qualification-disclosure-model.ts';

export type PostMediaVariant = 'thumbnail' | 'original';

/** Where anybody can load a picture of a published post. */
export const publishedMediaUrl = (apiBase: string, mediaId: string, variant: PostMediaVariant) =>
  `${apiBase.replace(/\/$/, '')}/public/post-media/${encodeURIComponent(mediaId)}/content?variant=${variant}`;

export const PostMediaModel = record({ id: text, type: text, sortOrder: wholeNumber });
export type PostMediaModel = ModelOf<typeof PostMediaModel>;

export const PostAuthorModel = record({
  id: text,
  displayName: withDefault(text, '澜栖汇技师'),
  avatarUrl: optional(text),
  isWorker: withDefault(boolean, false),
});
export type PostAuthorModel = ModelOf<typeof PostAuthorModel>;

export const PostModel = record({
  id: text,
  content: optional(text),
  /** `PENDING`, `PUBLISHED`, `REJECTED`, `HIDDEN`, `WITHDRAWN`. */
  status: text,
  likeCount: wholeNumber,
  commentCount: wholeNumber,
  /** The signed-in person's own comments that still wait for their review. */
  ownPendingCommentCount: withDefault(wholeNumber, 0),
  viewCount: withDefault(wholeNumber, 0),
  isLiked: withDefault(boolean, false),
  reviewReason: optional(text),
  publishedAt: optional(looseTimestamp),
  submittedAt: timestamp,
  media: list(PostMediaModel),
  author: lenient(PostAuthorModel),
  /** Of some of those who liked the post. */
  likeAvatarUrls: withDefault(listOfFitting(text), []),
});
export type PostModel = ModelOf<typeof PostModel>;

const total = record({ total: wholeNumber });

export const PostPageModel = pageOf(PostModel, total);
export type PostPageModel = ModelOf<typeof PostPageModel>;

export const PostCommentModel = mapped(
  record({
    author: withDefault(record({ displayName: withDefault(text, '澜栖汇用户'), avatarUrl: optional(text) }), {
      displayName: '澜栖汇用户',
    }),
    id: text,
    content: text,
    submittedAt: timestamp,
    isMine: withDefault(boolean, false),
    /** `PENDING` until its review, then `PUBLISHED`. */
    status: withDefault(text, 'PUBLISHED'),
  }),
  ({ author, ...comment }) => ({ ...comment, ...author }),
);
export type PostCommentModel = ModelOf<typeof PostCommentModel>;

export const PostCommentPageModel = pageOf(PostCommentModel, total);
export type PostCommentPageModel = ModelOf<typeof PostCommentPageModel>;

const largestCount = 2 ** 30;

/** What a comment changes of a post. */
export type CommentedPost = Pick<PostModel, 'id' | 'commentCount' | 'ownPendingCommentCount'>;

/** The post after a comment came (`1`) or went (`-1`). One that waits for its review counts apart. */
export function withCommentChange<Post extends CommentedPost>(
  post: Post,
  { status }: PostCommentModel,
  delta: 1 | -1,
): Post {
  const changed = (count: number) => Math.min(Math.max(count + delta, 0), largestCount);
  if (status === 'PUBLISHED') return { ...post, commentCount: changed(post.commentCount) };
  if (status === 'PENDING') {
    return { ...post, ownPendingCommentCount: changed(post.ownPendingCommentCount) };
  }
  return post;
}

export const PostLikes = record({
  liked: boolean,
  likeCount: wholeNumber,
  likeAvatarUrls: listOfFitting(text),
});
export type PostLikes = ModelOf<typeof PostLikes>;

export const AccountFollowing = record({ following: boolean, followCount: wholeNumber });
export type AccountFollowing = ModelOf<typeof AccountFollowing>;

/** The head of a person's public page. The addresses of its pictures begin with the API base. */
export const accountHomepageModel = (apiBase: string) =>
  property(
    'profile',
    record({
      id: text,
      displayName: withDefault(text, '澜栖汇用户'),
      avatarUrl: optional(text),
      followCount: wholeNumber,
      likeCount: wholeNumber,
      isFollowing: boolean,
      qualificationDisclosure: optional(workerQualificationDisclosureModel(apiBase)),
    }),
  );
export type AccountHomepageModel = ModelOf<ReturnType<typeof accountHomepageModel>>;
