import type { ReactNode } from 'react';
import { CorvaneAppBar } from '../bars/corvane-app-bar.tsx';
import { CorvaneText } from '../text/corvane-text.tsx';
import styles from './corvane-chat-chrome.module.css';

/** The bar of a chat, a pane of frosted glass beneath which the messages scroll. */
export const CorvaneChatAppBar = ({ title, actions }: { title: string; actions?: ReactNode }) => (
  <CorvaneAppBar title={title} actions={actions} backgroundColor="transparent" className={styles.bar} />
);

/** A line by the platform itself, between the bubbles. */
export const CorvaneChatSystemMessage = ({ text }: { text: string }) => (
  <CorvaneText as="p" className={styles.systemMessage}>
    {text}
  </CorvaneText>
);

/** The day on which the messages below it were written. */
export const CorvaneChatDateSeparator = ({ label }: { label: string }) => (
  <div className={styles.day}>
    <span data-testid="corvane-chat-date-pill">{label}</span>
  </div>
);
