import {
  compressedImageMultipartFile,
  thumbnailImageMultipartFile,
} from '#core/media/upload-image-preprocessor.ts';
import type { UploadFilePart } from './client/multipart-form.ts';
import { type AccessToken, Endpoint, nothing, type PageRequest, path } from './endpoint.ts';
import { property, wholeNumber } from './json/index.ts';
import {
  AccountFollowing,
  accountHomepageModel,
  PostCommentModel,
  PostCommentPageModel,
  PostLikes,
  type PostMediaVariant,
  PostModel,
  PostPageModel,
} from './social-content-models.ts';

/** Posts, and people's public pages. */
export class SocialContentApi extends Endpoint {
  /** What technicians have to show, for everybody. */
  listWorkerPosts(accessToken: AccessToken, query: PageRequest) {
    return this.call('GET', path`/account/worker-posts`, PostPageModel, { accessToken, query });
  }

  listOwnPosts(accessToken: AccessToken, query: PageRequest) {
    return this.call('GET', path`/account/posts`, PostPageModel, { accessToken, query });
  }

  listPublishedPosts(accessToken: AccessToken, accountId: string, page: number) {
    return this.call('GET', path`/account/profiles/${accountId}/posts`, PostPageModel, {
      accessToken,
      query: { page, pageSize: 20 },
    });
  }

  getHomepage(accessToken: AccessToken, accountId: string) {
    const homepage = accountHomepageModel(this.apiBase);
    return this.call('GET', path`/account/profiles/${accountId}/homepage`, homepage, { accessToken });
  }

  setFollowing(accessToken: AccessToken, accountId: string, following: boolean) {
    return this.call(
      following ? 'PUT' : 'DELETE',
      path`/account/profiles/${accountId}/follow`,
      AccountFollowing,
      { accessToken },
    );
  }

  /** Shows the pictures in the order of their paths. */
  async createPost(accessToken: AccessToken, content: string, imagePaths: readonly string[]) {
    const files: UploadFilePart[] = [];
    for (const imagePath of imagePaths) {
      files.push(await compressedImageMultipartFile('files', imagePath));
      files.push(await thumbnailImageMultipartFile(imagePath));
    }
    return this.call('POST', path`/account/posts`, PostModel, {
      accessToken,
      form: { fields: { content: content.trim() || undefined }, files },
      failureTexts: { timeout: '动态图片上传超时，请稍后重试' },
    });
  }

  deletePost(accessToken: AccessToken, postId: string) {
    return this.call('DELETE', path`/account/posts/${postId}`, nothing, { accessToken });
  }

  setLiked(accessToken: AccessToken, postId: string, liked: boolean) {
    return this.call(liked ? 'PUT' : 'DELETE', path`/account/posts/${postId}/like`, PostLikes, {
      accessToken,
    });
  }

  /** Returns the new number of views. */
  recordPostView(accessToken: AccessToken, postId: string) {
    return this.call('POST', path`/account/posts/${postId}/view`, property('viewCount', wholeNumber), {
      accessToken,
    });
  }

  listComments(accessToken: AccessToken, postId: string, query: PageRequest) {
    return this.call('GET', path`/account/posts/${postId}/comments`, PostCommentPageModel, {
      accessToken,
      query,
    });
  }

  createComment(accessToken: AccessToken, postId: string, content: string) {
    return this.call('POST', path`/account/posts/${postId}/comments`, PostCommentModel, {
      accessToken,
      body: { content },
    });
  }

  deleteComment(accessToken: AccessToken, postId: string, commentId: string) {
    return this.call('DELETE', path`/account/posts/${postId}/comments/${commentId}`, nothing, {
      accessToken,
    });
  }

  /** A picture of the signed-in person's own posts, published or not. */
  downloadOwnMedia(accessToken: AccessToken, mediaId: string, variant: PostMediaVariant) {
    return this.callForBytes(path`/account/post-media/${mediaId}/content`, 'image/*', {
      accessToken,
      query: { variant },
      failureTexts: {
        timeout: '动态图片加载超时，请稍后重试',
        format: '动态图片加载失败，请稍后重试',
      },
    });
  }
}
