/*
 * Frames the inbox with a bar whose search field can be opened and cancelled. One state, the
 * query, decides both what the bar shows and what the inbox filters by, so each change of the
 * field reaches the list on the next render.
 */
import { useState } from 'react';
import type { AppMode } from '#shared/application/app-mode.ts';
import { CorvaneAppBar } from '#shared/ui/bars/corvane-app-bar.tsx';
import { CorvanePage } from '#shared/ui/bars/corvane-page.tsx';
import { CorvaneButton } from '#shared/ui/buttons/corvane-button.tsx';
import { CorvaneIconButton } from '#shared/ui/buttons/corvane-icon-button.tsx';
import { CorvaneChatSearchField } from '#shared/ui/chat/corvane-chat-search-field.tsx';
import { MessagesInbox } from './messages-inbox.tsx';
import styles from './messages-page.module.css';

/** The tab 消息 of both roles. */
export function MessagesPage({ mode }: { mode: AppMode }) {
  // `undefined` means that no search is open, an empty string that the field is open with nothing
  // in it. The field keeps the text as typed, while the inbox gets " Anna " as "anna". Cancelling
  // drops the text, and the inbox then gets an empty query and shows everything.
  const [query, setQuery] = useState<string>();
  // A plain truth test would take the field away as soon as its text is empty, even right after
  // opening it.
  const isSearching = query !== undefined;
  return (
    <CorvanePage
      appBar={
        <CorvaneAppBar
          className={styles.bar}
          leading={null}
          titleAlignment="start"
          title={
            <div className={styles.title}>
              <h1>消息</h1>
              {isSearching && (
                <CorvaneChatSearchField
                  hintText="搜索昵称或消息"
                  value={query}
                  onChanged={setQuery}
                  autoFocus
                />
              )}
            </div>
          }
          actions={
            isSearching ? (
              <CorvaneButton
                type="outlined"
                size="small"
                label="取消"
                onPressed={() => setQuery(undefined)}
              />
            ) : (
              <CorvaneIconButton icon="search" semanticLabel="搜索消息" onPressed={() => setQuery('')} />
            )
          }
        />
      }
      className={styles.page}
    >
      <MessagesInbox mode={mode} query={query?.trim().toLowerCase() ?? ''} />
    </CorvanePage>
  );
}
