/*
 * Shows an account's notices and the general announcements in two tabs, for the audience the page
 * is given. Both lists load from their own provider and hand their rows to the same card. Notices
 * can be unread, so opening one first marks it as read through the application layer, and a button
 * in the app bar marks all of them. Announcements have no such state here and open at once.
 * Failures of either marking end in the same toast.
 */
import { useState } from 'react';
import { ApiConnectionException, ApiException } from '#api/client/errors.ts';
import type { PortalAudience } from '#api/portal-api.ts';
import type { PortalAnnouncementModel, PortalNotificationModel } from '#api/portal-models.ts';
import { errorText } from '#core/errors/error-text.ts';
import { useRoute } from '#runtime/navigation/index.ts';
import { UnclearOutcome, useProviders } from '#runtime/providers/index.ts';
import { CorvaneAppBar } from '#shared/ui/bars/corvane-app-bar.tsx';
import { CorvanePage } from '#shared/ui/bars/corvane-page.tsx';
import { CorvaneIconButton } from '#shared/ui/buttons/corvane-icon-button.tsx';
import { useAction } from '#shared/ui/buttons/use-action.ts';
import { LoadedList } from '#shared/ui/lists/loaded-list.tsx';
import { CorvaneEmpty } from '#shared/ui/states/corvane-empty.tsx';
import { CorvaneTabBar } from '#shared/ui/tabs/corvane-tab-bar.tsx';
import { CorvaneTabPages } from '#shared/ui/tabs/corvane-tab-pages.tsx';
import { useTabController } from '#shared/ui/tabs/tab-controller.ts';
import { CorvaneToast } from '#shared/ui/toast/corvane-toast.ts';
import {
  announcementsProvider,
  markAllNoticesRead,
  markNoticeRead,
  noticesProvider,
} from '../application/notices.ts';
import { NoticeCard } from './notice-card.tsx';
import { openNotice } from './notice-page.tsx';

interface NoticesPageProps {
  audience: PortalAudience;
}

/** Nobody has to know whether the backend has noted the reading after all, only what is wrong. */
const showFailure = (error: unknown) => {
  // An unclear outcome wraps the error that led to it. Unwrapping it lets the toast name that
  // error instead of the uncertainty.
  const reason = error instanceof UnclearOutcome ? error.cause : error;
  CorvaneToast.info(errorText(reason, undefined, [ApiException, ApiConnectionException]));
};

/** What the platform has told this account, and what it has told everybody. */
export function NoticesPage({ audience }: NoticesPageProps) {
  const providers = useProviders();
  const tabs = useTabController();
  // While it runs, the button gets no press handler, so the marking can't be started twice.
  const readAll = useAction(() => markAllNoticesRead(providers, audience), showFailure);
  return (
    <CorvanePage
      appBar={
        <CorvaneAppBar
          title="平台消息"
          actions={
            <CorvaneIconButton
              icon="markAllRead"
              semanticLabel="全部已读"
              onPressed={readAll.isBusy ? undefined : () => void readAll.run()}
            />
          }
          bottom={<CorvaneTabBar tabs={tabs} labels={['通知', '公告']} />}
        />
      }
      scrollsInside
    >
      <CorvaneTabPages
        tabs={tabs}
        pages={[
          <Notices key="notices" audience={audience} />,
          <Announcements key="announcements" audience={audience} />,
        ]}
      />
    </CorvanePage>
  );
}

/**
 * Shared by both lists so they line up. The side padding centres a column of 640px: a width of
 * 1000px gives 500 - 320 = 180px on each side, while 400px would give -120px, so the minimum of
 * 16px applies.
 */
const look = {
  gap: 12,
  padding: '12px max(16px, 50% - 320px) calc(24px + var(--safe-bottom))',
};

/**
 * The row builder keeps the audience of the first render, so the audience must stay the same while
 * the list is mounted.
 */
function Notices({ audience }: NoticesPageProps) {
  // The same function on every render keeps rows as they are.
  const [noticeRow] = useState(() => (notice: PortalNotificationModel) => (
    <NoticeRow notice={notice} audience={audience} />
  ));
  return (
    <LoadedList
      {...look}
      from={noticesProvider(audience)}
      failure="通知加载失败"
      itemBuilder={noticeRow}
      empty={<CorvaneEmpty fullPage type="messages" title="暂无通知" />}
    />
  );
}

/**
 * A component of its own because each row needs its own action: only the card that was tapped
 * shows that it is opening.
 */
function NoticeRow({ notice, audience }: NoticesPageProps & { notice: PortalNotificationModel }) {
  const providers = useProviders();
  const route = useRoute();
  const opening = useAction(async () => {
    // Awaited before the page opens, so a notice whose marking fails stays closed and the toast
    // says why.
    await markNoticeRead(providers, { audience, id: notice.id });
    // Not awaited, so the action ends without waiting for the push to settle and the card stops
    // showing that it is opening. The model is spread after kind, so a field of that name in it
    // would win.
    void openNotice(route, { kind: 'notice', ...notice });
  }, showFailure);
  // Only an undefined readAt counts as unread; null would count as read.
  return (
    <NoticeCard
      kind="notice"
      title={notice.title}
      text={notice.content}
      publishedAt={notice.publishedAt}
      isUnread={notice.readAt === undefined}
      isOpening={opening.isBusy}
      onTap={() => void opening.run()}
    />
  );
}

function Announcements({ audience }: NoticesPageProps) {
  const route = useRoute();
  // A summary that is missing or blank gives way to the content: '  ' trims to '', which is falsy.
  // No action is needed, as nothing is sent before opening, so the card is built right here.
  const [announcementRow] = useState(() => (announcement: PortalAnnouncementModel) => (
    <NoticeCard
      kind="announcement"
      title={announcement.title}
      text={announcement.summary?.trim() || announcement.content}
      publishedAt={announcement.publishedAt}
      isPinned={announcement.pinned}
      onTap={() => void openNotice(route, { kind: 'announcement', ...announcement })}
    />
  ));
  return (
    <LoadedList
      {...look}
      from={announcementsProvider(audience)}
      failure="公告加载失败"
      itemBuilder={announcementRow}
      empty={<CorvaneEmpty fullPage type="content" title="暂无公告" />}
    />
  );
}
