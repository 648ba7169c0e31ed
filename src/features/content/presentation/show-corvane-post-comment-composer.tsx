import { useState, useSyncExternalStore } from 'react';
import { type Navigator, useRoute } from '#runtime/navigation/index.ts';
import { CorvaneButton } from '#shared/ui/buttons/corvane-button.tsx';
import type { ChatTextController } from '#shared/ui/chat/chat-text-controller.ts';
import { CorvaneTextarea } from '#shared/ui/forms/corvane-textarea.tsx';
import styles from './show-corvane-post-comment-composer.module.css';

export const longestComment = 500;

/**
 * Lets a person write a comment without leaving what they see. Returns it without the space around it, or nothing: then
 * `written` has what they began.
 */
export const showCorvanePostCommentComposer = (navigator: Navigator, written: ChatTextController) =>
  navigator.push<string>(<CommentComposer written={written} />, {
    kind: 'sheet',
    name: 'postComment',
    label: '写下评论',
  });

function CommentComposer({ written }: { written: ChatTextController }) {
  const route = useRoute<string>();
  // It is no longer in the field by then, which would empty itself while the sheet closes.
  const [sent, setSent] = useState<string>();
  const text = useSyncExternalStore(written.listen, () => sent ?? written.text);
  const submit = () => {
    setSent(text);
    route.close(text.trim());
  };
  const isBlank = text.trim() === '';
  return (
    <div className={styles.sheet}>
      <CorvaneTextarea
        look="plain"
        className={styles.field}
        value={text}
        onChanged={(changed) => {
          written.text = changed;
        }}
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
