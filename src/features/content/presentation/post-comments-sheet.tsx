/*
 * Shows the comments on a post in a bottom sheet, in two forms: compact lines to read for its
 * author, and rows with faces plus a field to write in for everybody else. Rows come from a
 * provider keyed by the post id. A new comment goes from the field through submitComment, while
 * the lane of commentOnPost tells the field whether one is on its way. The field itself appears
 * only after the phone check, unless the caller opened the sheet for writing.
 */
import { useEffect, useState } from 'react';
import type { PostCommentModel, PostModel } from '#api/social-content-models.ts';
import { postsEnabledProvider } from '#features/client-features/providers.ts';
import { usePhoneBindingGate } from '#features/profile/views.ts';
import { useRoute } from '#runtime/navigation/index.ts';
import { useValue } from '#runtime/providers/index.ts';
import { CorvaneAvatar } from '#shared/ui/account/corvane-avatar.tsx';
import { CorvaneButton } from '#shared/ui/buttons/corvane-button.tsx';
import { CorvaneSheetCloseButton } from '#shared/ui/buttons/corvane-sheet-close-button.tsx';
import { useAction } from '#shared/ui/buttons/use-action.ts';
import { ChatTextController } from '#shared/ui/chat/chat-text-controller.ts';
import { CorvaneChatComposer } from '#shared/ui/chat/corvane-chat-composer.tsx';
import { charactersOf } from '#shared/ui/forms/input-formatter.ts';
import { LoadedList } from '#shared/ui/lists/loaded-list.tsx';
import { CorvaneBottomSheet } from '#shared/ui/sheets/corvane-bottom-sheet.tsx';
import { CorvaneEmpty } from '#shared/ui/states/corvane-empty.tsx';
import { CorvaneDivider } from '#shared/ui/surfaces/corvane-divider.tsx';
import { CorvaneText } from '#shared/ui/text/corvane-text.tsx';
import { commentOnPost } from '../application/post-commands.ts';
import { allPostCommentsProvider } from '../application/public-post-comments.ts';
import { CorvaneNamedPostComment, CorvanePostCommentContent } from './corvane-post-engagement-panel.tsx';
import styles from './post-comments-sheet.module.css';
import { PostComment } from './post-engagement.tsx';
import { longestComment } from './show-corvane-post-comment-composer.tsx';
import { usePost } from './use-post.ts';
import { usePostActions } from './use-post-actions.ts';

export interface PostCommentsProps {
  post: PostModel;
  /** Technicians only read what is said under their own posts. */
  isOwn?: boolean;
  /** Opened to write something, by somebody who may. */
  isWriting?: boolean;
}

/** All that people say below a post. Customers can answer; the technician who posted it reads. */
export function PublicPostCommentsSheet({
  post: loaded,
  isOwn = false,
  isWriting = false,
}: PostCommentsProps) {
  const route = useRoute();
  // Read inside the sheet too, so that switching posts off while it is open replaces list and
  // field with a notice.
  const isEnabled = useValue(postsEnabledProvider);
  const post = usePost(loaded);
  const actions = usePostActions();
  // Built once, which keeps the rows' builder the same across renders. It holds on to the first
  // post, actions and isOwn, so isOwn mustn't change while the sheet is open. Authors get no
  // report action under their own post.
  const [itemBuilder] = useState(() => (comment: PostCommentModel) => (
    <PostComment
      post={loaded}
      comment={comment}
      actions={{ ...actions, report: isOwn ? undefined : actions.report }}
    >
      {isOwn ? (
        <p className={styles.line}>
          <CorvaneNamedPostComment {...comment} />
        </p>
      ) : (
        <CommentWithFace comment={comment} />
      )}
    </PostComment>
  ));

  // The two forms differ in their measures: authors have rows of 36 with dividers, others rows of
  // 60 without. Only the author's list adds the safe area at its end, because no field stands
  // below it. They also get a close button.
  return (
    <CorvaneBottomSheet height={0.72} className={styles.sheet} testId="postCommentsSheet">
      <header className={styles.header}>
        <h2 id={route.titleId}>{isOwn ? '全部评论' : '评论'}</h2>
        {isOwn && <CorvaneSheetCloseButton onPressed={() => route.close()} />}
      </header>
      {isEnabled ? (
        <>
          <div className={styles.list}>
            <LoadedList
              from={allPostCommentsProvider(post.id)}
              failure="评论加载失败"
              itemBuilder={itemBuilder}
              separator={isOwn && <CorvaneDivider height={8} />}
              rowHeight={isOwn ? 36 : 60}
              padding={isOwn ? '8px 16px calc(8px + var(--safe-bottom))' : '0 16px'}
              empty={<CorvaneEmpty type="messages" title="暂无评论" />}
            />
          </div>
          {!isOwn && (
            <CommentField
              postId={post.id}
              isWriting={isWriting}
              send={(text) => actions.submitComment(post, text)}
            />
          )}
        </>
      ) : (
        <CorvaneEmpty type="activity" title="动态暂未开放" />
      )}
    </CorvaneBottomSheet>
  );
}

/**
 * Without a picture, the avatar falls back to the first character of the name, as charactersOf
 * splits it.
 */
const CommentWithFace = ({ comment }: { comment: PostCommentModel }) => (
  <div className={styles.comment}>
    <CorvaneAvatar
      imageUrl={comment.avatarUrl}
      radius={22}
      borderRadius="var(--radius-sm)"
      fallback={charactersOf(comment.displayName)[0]}
    />
    <div className={styles.words}>
      <CorvaneText variant="secondary">{comment.displayName}</CorvaneText>
      <CorvaneText as="p" variant="body">
        <CorvanePostCommentContent {...comment} />
      </CorvaneText>
    </div>
  </div>
);

/** Asks for a phone number before anything is written, not when it is sent. */
function CommentField({
  postId,
  isWriting,
  send,
}: {
  /**
   * Picks the lane to watch, so a comment being sent to another post doesn't block this field.
   */
  postId: string;
  /**
   * Only its first value counts, as the start of mayWrite; a later change has no effect.
   */
  isWriting: boolean;
  /** Resolves to whether it has arrived. */
  send: (text: string) => Promise<boolean>;
}) {
  const phoneGate = usePhoneBindingGate();
  // Undefined means that nothing is being sent. The state comes from the command's lane and isn't
  // kept here, so it doesn't depend on this field staying mounted.
  const isSending = useValue(commentOnPost.lane({ post: { id: postId } })) !== undefined;
  // One controller for the life of the field, so a new render doesn't lose what has been typed.
  const [controller] = useState(() => new ChatTextController());
  const [mayWrite, setMayWrite] = useState(isWriting);
  // Focusing has to wait until the composer exists. When the start button sets mayWrite, the field
  // is still to be rendered; this effect runs after that and leaves one more frame. It also covers
  // a sheet that opens ready for writing.
  useEffect(() => {
    if (mayWrite) requestAnimationFrame(() => controller.focus());
  }, [mayWrite, controller]);
  const start = useAction(async () => {
    // If the phone number isn't bound in the end, the start button simply stays and can be tapped
    // again.
    if (await phoneGate.ensurePhoneBoundForAction()) setMayWrite(true);
  });
  // Until writing is allowed there is no composer at all, so no text can be typed that would then
  // be held up by the phone check.
  if (!mayWrite) {
    return (
      <div className={styles.start}>
        <CorvaneButton
          type="outlined"
          expand
          label="写评论"
          loading={start.isBusy}
          onPressed={() => void start.run()}
          testId="postCommentStart"
        />
      </div>
    );
  }
  // The controller is given send itself, and with it the answer whether the comment arrived. The
  // limit is the same longestComment that the separate comment composer exports.
  return (
    <div className={styles.composer}>
      <CorvaneChatComposer
        controller={controller}
        hintText="友善评论，经审核后公开"
        sending={isSending}
        maxLength={longestComment}
        bottomInset={0}
        onSend={() => void controller.handOver(send)}
      />
    </div>
  );
}
