/*
 * Lists a person's own posts behind an availability gate, with a floating button that starts a new
 * one. The button leads from a choice of camera or album through picking pictures to the page
 * where the post is written. List and button meet in one place: while a post is being deleted, the
 * button can't be pressed.
 */
import { useState } from 'react';
import type { PostModel } from '#api/social-content-models.ts';
import { useRoute } from '#runtime/navigation/index.ts';
import { useProviders, useValue } from '#runtime/providers/index.ts';
import { pickImages } from '#shared/presentation/routes.ts';
import { CorvaneAppBar } from '#shared/ui/bars/corvane-app-bar.tsx';
import { CorvanePage } from '#shared/ui/bars/corvane-page.tsx';
import { CorvaneFloatingActionButton } from '#shared/ui/buttons/corvane-floating-action-button.tsx';
import { useAction } from '#shared/ui/buttons/use-action.ts';
import { showCorvaneCupertinoActionSheet } from '#shared/ui/dialogs/show-corvane-cupertino-action-sheet.tsx';
import { LoadedList } from '#shared/ui/lists/loaded-list.tsx';
import { CorvaneEmpty } from '#shared/ui/states/corvane-empty.tsx';
import { CorvaneToast } from '#shared/ui/toast/corvane-toast.ts';
import { failureToast } from '#shared/ui/toast/failure-toast.ts';
import {
  deletePost,
  mostPostPictures,
  myPostListControllerProvider,
  tooManyPostPictures,
} from '../application/own-posts.ts';
import { openCreatePostPage } from '../routes.ts';
import { OwnPostCard } from './own-post-card.tsx';
import { postPictureLimits } from './post-picture-limits.ts';
import { PostsAvailabilityGate } from './posts-availability-gate.tsx';
import { useOwnPostActions } from './use-own-post-actions.ts';

/** What a technician has posted, with what became of it in its review. */
export const AccountPostsPage = () => (
  <PostsAvailabilityGate>
    <OwnPosts />
  </PostsAvailabilityGate>
);

function OwnPosts() {
  const actions = useOwnPostActions();
  // The initializer runs once, so the list gets the same builder on each render and needn't see it
  // as changed. The builder also keeps the `actions` of the first render: a later object from the
  // hook wouldn't reach the cards.
  const [postCard] = useState(() => (post: PostModel) => <OwnPostCard post={post} actions={actions} />);
  const create = useCreatePost();
  // Any value in the lane means that a deletion is under way; the button then gets no handler.
  const isDeleting = useValue(deletePost.lane()) !== undefined;
  return (
    <CorvanePage
      appBar={<CorvaneAppBar title="我的动态" />}
      scrollsInside
      floating={
        <CorvaneFloatingActionButton
          semanticLabel="发布动态"
          loading={create.isBusy}
          onPressed={isDeleting ? undefined : () => void create.run()}
          testId="createPostButton"
        />
      }
    >
      <LoadedList
        from={myPostListControllerProvider}
        failure="动态加载失败"
        itemBuilder={postCard}
        gap={8}
        padding="12px max(0px, 50% - 320px) calc(100px + var(--safe-bottom))"
        empty={<CorvaneEmpty fullPage type="activity" title="暂无动态" />}
      />
    </CorvanePage>
  );
}

/** Pictures first, as people are used to: what to say about them comes to mind with them in sight. */
function useCreatePost() {
  // Hooks can't be called inside the async action below, so both are taken during render.
  const providers = useProviders();
  const route = useRoute();
  // The action spans all steps, so the button shows its progress from the sheet until
  // `openCreatePostPage` has settled. A step that throws ends it and leaves the message to the
  // failure toast.
  return useAction(async () => {
    const source = await showCorvaneCupertinoActionSheet<'camera' | 'album'>(route, [
      { value: 'camera', label: '拍照' },
      { value: 'album', label: '从相册选择' },
    ]);
    // Closing the sheet without a choice is no failure, so it ends quietly.
    if (!source) return;
    const pictures = await pickImages(providers, route, source, {
      cameraPurpose: '用于拍摄动态照片，并在你确认发布后展示。拒绝后可从相册选择照片。',
      ...postPictureLimits,
      limit: mostPostPictures,
      // Too many pictures are reported here, apart from the failure toast, and don't end the
      // action by themselves.
      onOverflow: () => CorvaneToast.show(tooManyPostPictures),
    });
    // The create page opens with at least one picture, or not at all.
    if (pictures.length > 0) await openCreatePostPage(route, pictures);
  }, failureToast('无法处理所选图片，请重新选择'));
}
