/*
 * Lays out a page of records with status tabs on top, a paginated list below and a button to write
 * another at the bottom. The chosen tab is the only state: it picks the provider through `listOf`
 * and also keys the list, so a change of tab mounts a fresh `LoadedList`. Titles, rows and the
 * third tab come from the caller, which lets one page serve different kinds of record.
 */
import { type ReactNode, useState } from 'react';
import type { PortalFeedbackAttachmentModel } from '#api/portal-models.ts';
import type { NotifierProvider } from '#runtime/providers/index.ts';
import type { PaginatedListNotifier } from '#shared/application/paginated-list-notifier.ts';
import { CorvaneAppBar } from '#shared/ui/bars/corvane-app-bar.tsx';
import { CorvaneBottomActionBar } from '#shared/ui/bars/corvane-bottom-action-bar.tsx';
import { CorvanePage } from '#shared/ui/bars/corvane-page.tsx';
import { CorvaneButton } from '#shared/ui/buttons/corvane-button.tsx';
import { LoadedList } from '#shared/ui/lists/loaded-list.tsx';
import { CorvaneEmpty } from '#shared/ui/states/corvane-empty.tsx';
import { AttachmentPicture } from './attachment-picture.tsx';
import { CorvaneFeedbackStatusTabs } from './corvane-feedback-status-tabs.tsx';
import { CorvaneFeedbackStyle } from './corvane-feedback-style.ts';
import styles from './support-records.module.css';

/**
 * Undefined stands for all records, whatever their status.
 */
type StatusGroup = string | undefined;

interface SupportRecordsPageProps<T extends { readonly id: string }> {
  title: string;
  empty: string;
  /** The state between being worked on and being closed. */
  answered: readonly [group: string, label: string];
  /**
   * Called on every render with the current group, so it should return the same provider for the
   * same group; a new one each time would start the list over.
   */
  listOf: (statusGroup: StatusGroup) => NotifierProvider<PaginatedListNotifier<T>>;
  /**
   * Passed on to the list untouched. Keep it the same function between renders, or rows are drawn
   * again without need.
   */
  itemBuilder: (item: T) => ReactNode;
  /** Writes another one. */
  createLabel: string;
  onCreate: () => void;
}

/** What a customer has sent to the platform, by how far it has come. */
export function SupportRecordsPage<T extends { readonly id: string }>({
  title,
  empty,
  answered,
  listOf,
  itemBuilder,
  createLabel,
  onCreate,
}: SupportRecordsPageProps<T>) {
  // Starts undefined, which selects the tab '全部'.
  const [statusGroup, setStatusGroup] = useState<StatusGroup>();
  return (
    <CorvanePage
      appBar={<CorvaneAppBar title={title} />}
      backgroundColor={CorvaneFeedbackStyle.background}
      bottomBar={
        <CorvaneBottomActionBar>
          <CorvaneButton size="large" expand icon="edit" label={createLabel} onPressed={onCreate} />
        </CorvaneBottomActionBar>
      }
      scrollsInside
      className={styles.page}
    >
      <div className={styles.tabs}>
        <CorvaneFeedbackStatusTabs
          selected={statusGroup}
          onChanged={setStatusGroup}
          options={[[undefined, '全部'], ['PROCESSING', '处理中'], answered, ['CLOSED', '已关闭']]}
        />
      </div>
      <div className={styles.list}>
        <LoadedList
          key={statusGroup ?? ''}
          from={listOf(statusGroup)}
          failure="列表加载失败"
          itemBuilder={itemBuilder}
          gap={12}
          padding="4px max(16px, 50% - 320px) calc(24px + var(--safe-bottom))"
          empty={<CorvaneEmpty fullPage type="records" title={empty} />}
        />
      </div>
    </CorvanePage>
  );
}

/** Small pictures of what was sent along, three at most. */
export const thumbnailsOf = (
  kind: 'feedback' | 'report',
  { id: ownerId, attachments }: RecordWithAttachments,
) =>
  attachments
    .slice(0, 3)
    .map(({ id }) => <AttachmentPicture key={id} attachment={{ kind, ownerId, id }} size={64} />);

/**
 * The least `thumbnailsOf` needs of a record, whose `id` becomes the `ownerId` of each picture.
 */
interface RecordWithAttachments {
  readonly id: string;
  /**
   * Order counts: of five attachments the first three are drawn and the last two are not. With
   * none, the result is an empty array.
   */
  readonly attachments: readonly PortalFeedbackAttachmentModel[];
}
