/*
 * Pushes a sheet with a text field and a send button, and gives the caller what was written as the
 * result of that push. The text lives in the sheet's own state, so a sheet closed without sending
 * loses it. Both ways to send, the keyboard and the button, go through the same check and the same
 * `submit`.
 */
import { useState } from 'react';
import { type Navigator, useRoute } from '#runtime/navigation/index.ts';
import { CorvaneButton } from '#shared/ui/buttons/corvane-button.tsx';
import { CorvaneTextarea } from '#shared/ui/forms/corvane-textarea.tsx';
import styles from './show-corvane-post-comment-composer.module.css';

/**
 * Counts the text as typed, before the space around it is cut.
 */
export const longestComment = 500;

/** Lets a person write a comment without leaving what they see. Returns it without the space around it, or nothing. */
export const showCorvanePostCommentComposer = (navigator: Navigator) =>
  navigator.push<string>(<CommentComposer />, {
    kind: 'sheet',
    name: 'postComment',
    label: '写下评论',
  });

function CommentComposer() {
  const route = useRoute<string>();
  const [text, setText] = useState('');
  const submit = () => route.close(text.trim());
  // Three spaces trim to '', so neither key nor button sends them.
  const isBlank = text.trim() === '';
  return (
    <div className={styles.sheet}>
      <CorvaneTextarea
        look="plain"
        className={styles.field}
        value={text}
        onChanged={setText}
        onSubmitted={() => isBlank || submit()}
        textInputAction="send"
        hint="写下评论"
        maxLength={longestComment}
        showCounter={false}
        maxLines={4}
        autoFocus
        testId="customerPostCommentInput"
      />
      <CorvaneButton
        size="medium"
        label="发送"
        onPressed={isBlank ? undefined : submit}
        testId="customerPostCommentSend"
      />
    </div>
  );
}
