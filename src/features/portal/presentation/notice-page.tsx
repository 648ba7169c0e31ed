/*
 * Shows a single notice or announcement in full on a page of its own, and holds the names and the
 * date format that the cards in the list use too. Callers go through openNotice, which pushes the
 * page with everything it shows, so nothing is loaded here.
 */
import type { Navigator } from '#runtime/navigation/index.ts';
import { clockText, dottedDateText } from '#shared/format/dates.ts';
import { CorvaneAppBar } from '#shared/ui/bars/corvane-app-bar.tsx';
import { CorvanePage } from '#shared/ui/bars/corvane-page.tsx';
import { CorvaneDivider } from '#shared/ui/surfaces/corvane-divider.tsx';
import { CorvaneSelectableText, CorvaneText } from '#shared/ui/text/corvane-text.tsx';
import styles from './notice-page.module.css';

export type NoticeKind = 'notice' | 'announcement';

/**
 * The Record type makes the compiler ask for a name when a kind is added. The comparisons with
 * 'announcement' give no such warning and would treat a new kind as a notice.
 */
export const noticeKindNames: Readonly<Record<NoticeKind, string>> = {
  notice: '平台通知',
  announcement: '平台公告',
};

/** `2024.03.05  09:07` */
export const noticeDateText = (time: Date) => `${dottedDateText(time)}\u2002${clockText(time)}`;

/**
 * Callers may spread a whole model into this; the page reads only the fields named here.
 */
interface NoticePageProps {
  kind: NoticeKind;
  title: string;
  summary?: string | undefined;
  content: string;
  publishedAt: Date;
}

/** Shows all that a notice or an announcement says. */
export const openNotice = (navigator: Navigator, notice: NoticePageProps) =>
  navigator.push(<NoticePage {...notice} />, { name: 'notice' });

function NoticePage({ kind, title, summary = '', content, publishedAt }: NoticePageProps) {
  // A summary that merely repeats the content is left out: ' A ' and 'A' are equal once trimmed.
  // An undefined summary has become '' by then and is left out too.
  const hasSummary = summary.trim() !== '' && summary.trim() !== content.trim();
  return (
    <CorvanePage
      appBar={<CorvaneAppBar title={kind === 'announcement' ? '公告详情' : '通知详情'} />}
      backgroundColor="surface"
      className={styles.page}
    >
      <CorvaneText as="p" variant="secondary">
        {noticeKindNames[kind]}
      </CorvaneText>
      <CorvaneSelectableText as="h2" className={styles.title}>
        {title}
      </CorvaneSelectableText>
      <CorvaneText as="p" variant="secondary" color="textTertiary">
        {`澜栖汇 · ${noticeDateText(publishedAt)}`}
      </CorvaneText>
      <CorvaneDivider height={33} />
      {hasSummary && (
        <CorvaneSelectableText as="p" className={styles.summary}>
          {summary.trim()}
        </CorvaneSelectableText>
      )}
      <CorvaneSelectableText as="p" className={styles.content}>
        {content}
      </CorvaneSelectableText>
    </CorvanePage>
  );
}
