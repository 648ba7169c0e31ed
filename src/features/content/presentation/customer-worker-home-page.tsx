/*
 * Shows one technician's public page: profile, follow and chat buttons, and the posts below. A
 * block replaces the whole page with a notice before any of that is mounted. Otherwise the
 * homepage details and the timeline come from two providers keyed by the account id, so the
 * header, the app bar and the refresh work on the same data. What the caller already knows about
 * the account fills in until the homepage has loaded. Scrolling down brings a small copy of the
 * name and the follow button into the app bar.
 */
import { clsx } from 'clsx';
import { type UIEvent, useMemo, useState } from 'react';
import type { AccountHomepageModel, PostModel } from '#api/social-content-models.ts';
import { useAccountBlocking } from '#features/account-blocks/views.ts';
import { useChatWith } from '#features/messages/views.ts';
import { useRoute } from '#runtime/navigation/index.ts';
import { useProviders, useValue } from '#runtime/providers/index.ts';
import { reloadFromTop } from '#shared/application/paginated-list-notifier.ts';
import { CorvaneWorkerAvatar } from '#shared/ui/account/corvane-worker-avatar.tsx';
import { CorvaneAppBar } from '#shared/ui/bars/corvane-app-bar.tsx';
import { CorvanePage } from '#shared/ui/bars/corvane-page.tsx';
import { CorvaneButton } from '#shared/ui/buttons/corvane-button.tsx';
import { CorvaneIconButton } from '#shared/ui/buttons/corvane-icon-button.tsx';
import { CorvaneTextLink } from '#shared/ui/buttons/corvane-text-link.tsx';
import { useAction } from '#shared/ui/buttons/use-action.ts';
import { showCorvaneCupertinoActionSheet } from '#shared/ui/dialogs/show-corvane-cupertino-action-sheet.tsx';
import { LoadedList } from '#shared/ui/lists/loaded-list.tsx';
import { CorvaneEmpty, CorvaneEmptyImage } from '#shared/ui/states/corvane-empty.tsx';
import { CorvaneSkeleton } from '#shared/ui/states/corvane-skeleton.tsx';
import { CorvaneText } from '#shared/ui/text/corvane-text.tsx';
import { CorvaneToast } from '#shared/ui/toast/corvane-toast.ts';
import { requestToast } from '#shared/ui/toast/failure-toast.ts';
import { accountHomepageProvider, setFollowing } from '../application/account-homepage.ts';
import { publicPostsTimelineProvider } from '../application/public-posts-timeline.ts';
import { socialContentErrorMessage } from '../domain/social-content-error-message.ts';
import type { PublicAccount } from '../routes.ts';
import styles from './customer-worker-home-page.module.css';
import { HomePostCard } from './home-post-card.tsx';
import { PostsAvailabilityGate } from './posts-availability-gate.tsx';
import { useHomepage, useInteraction } from './use-interaction.ts';
import { usePostActions } from './use-post-actions.ts';

const showFailure = (error: unknown) => CorvaneToast.show(socialContentErrorMessage(error));

/** What a technician shows to everybody. */
export const CustomerWorkerHomePage = ({ account }: { account: PublicAccount }) => (
  <PostsAvailabilityGate>
    <AccountHome account={account} />
  </PostsAvailabilityGate>
);

function AccountHome({ account }: { account: PublicAccount }) {
  // Whether the page opens depends on isBlocked alone; isBlockedByMe only picks the words. Readers
  // who blocked the account are told so, while the other text leaves open who did it.
  const { isBlocked, isBlockedByMe } = useInteraction(account.id);
  // The open page is a component of its own so that its hooks run only without a block. A block
  // that arrives while it is shown unmounts it, along with its scroll state and its set of seen
  // posts.
  if (!isBlocked) return <OpenAccountHome account={account} />;
  return (
    <CorvanePage appBar={<CorvaneAppBar title={account.displayName} />} backgroundColor="surface">
      <CorvaneEmpty fullPage type="content" title={isBlockedByMe ? '已拉黑该用户' : '双方暂不可互动'} />
    </CorvanePage>
  );
}

function OpenAccountHome({ account }: { account: PublicAccount }) {
  const providers = useProviders();
  const homepageProvider = accountHomepageProvider(account.id);
  const timelineProvider = publicPostsTimelineProvider(account.id);
  const homepage = useHomepage(account.id);
  // Undefined until the timeline has loaded, which leaves the span beside the heading empty
  // instead of showing a zero.
  const total = useValue(timelineProvider, ({ value }) => value?.total);
  const [isCollapsed, setCollapsed] = useState(false);
  const actions = usePostActions('inSheet');
  // The set lives as long as this builder, not as long as a card, so a card that is unmounted and
  // drawn again doesn't count twice. Should actions change identity, a new set would begin and
  // looks would count anew.
  const postCard = useMemo(() => {
    // Each opening of the page counts a look at a post once.
    const seen = new Set<string>();
    return (post: PostModel) => <HomePostCard post={post} actions={actions} seen={seen} />;
  }, [actions]);

  // Scroll events don't bubble in React, so the wrapper listens in the capture phase to hear the
  // list inside it. It therefore hears other scrolling elements within the page too.
  const noteScroll = ({ target }: UIEvent) => {
    const { scrollTop, scrollHeight, clientHeight } = target as HTMLElement;
    // Only an element with more content than height has a say, which ignores a strip that merely
    // scrolls sideways. The bar is still open at 80 pixels and collapses at 81.
    if (scrollHeight > clientHeight) setCollapsed(scrollTop > 80);
  };
  // A refresh reloads profile and posts together, and a failure of either ends in a toast. The
  // collapsed title needs the homepage as well as the scroll position; until both are there an
  // empty span takes its place. The picture prefers the caller's address, the name in the menu
  // prefers the loaded homepage.
  return (
    <div className={styles.page} onScrollCapture={noteScroll}>
      <LoadedList
        from={timelineProvider}
        failure="内容加载失败"
        header={
          <>
            <ProfileHeader account={account} />
            <h2 className={styles.heading}>
              动态
              <span>{total}</span>
            </h2>
          </>
        }
        itemBuilder={postCard}
        separator={<div className={styles.line} />}
        topInset="calc(var(--safe-top) + 52px)"
        padding="0 16px calc(40px + var(--safe-bottom))"
        empty={
          <div className={styles.none}>
            <CorvaneEmptyImage type="activity" width={72} height={58} />
            暂无动态
          </div>
        }
        onRefresh={() =>
          Promise.all([
            providers.refresh(homepageProvider),
            reloadFromTop(providers, timelineProvider),
          ]).catch(showFailure)
        }
        testId="accountHome"
      />
      <CorvaneAppBar
        className={clsx(styles.bar, isCollapsed && styles.collapsed)}
        backgroundColor="transparent"
        titleAlignment="start"
        title={
          isCollapsed && homepage ? (
            <div className={styles.smallTitle}>
              <CorvaneWorkerAvatar imageUrl={account.avatarUrl ?? homepage.avatarUrl} radius={14} />
              <CorvaneText maxLines={1}>{homepage.displayName}</CorvaneText>
            </div>
          ) : (
            <span />
          )
        }
        actions={
          <>
            {isCollapsed && homepage && <FollowButton homepage={homepage} isSmall />}
            <MoreButton account={account} displayName={homepage?.displayName ?? account.displayName ?? ''} />
          </>
        }
      />
    </div>
  );
}

/**
 * Below the name stands one of three things: the counts, a link to retry, or a skeleton. A loaded
 * homepage is tested first, so an error in a later refresh doesn't hide counts that are already
 * there. The retry resets the same provider that the rest of the page reads.
 */
function ProfileHeader({ account }: { account: PublicAccount }) {
  const providers = useProviders();
  const provider = accountHomepageProvider(account.id);
  const { hasError } = useValue(provider);
  const homepage = useHomepage(account.id);
  // An introduction of nothing but spaces becomes empty, and its paragraph is left out.
  const introduction = account.introduction?.trim();
  // The follow button shows its loading state only while neither a homepage nor an error is there.
  // After a failure it stops, but still has no handler until a retry succeeds.
  return (
    <header className={styles.profile} data-testid="customerWorkerHomeProfileHeader">
      <div className={styles.person}>
        <CorvaneWorkerAvatar imageUrl={account.avatarUrl ?? homepage?.avatarUrl} radius={36} />
        <div className={styles.names}>
          <CorvaneText as="h1" maxLines={2} className={styles.name}>
            {homepage?.displayName ?? account.displayName}
          </CorvaneText>
          {homepage ? (
            <p className={styles.counts}>
              <span>
                <strong>{homepage.followCount}</strong> 关注者 ·
              </span>
              <span>
                <strong>{homepage.likeCount}</strong> 获赞
              </span>
            </p>
          ) : hasError ? (
            <p className={styles.counts}>
              <CorvaneTextLink label="加载失败，点击重试" onPressed={() => providers.reset(provider)} />
            </p>
          ) : (
            <CorvaneSkeleton width={120} height={20} />
          )}
        </div>
      </div>
      {introduction && (
        <p className={styles.introduction} data-testid="customerWorkerHomeIntroduction">
          {introduction}
        </p>
      )}
      <div className={styles.buttons}>
        <FollowButton homepage={homepage} isLoading={!homepage && !hasError} />
        <ConsultButton accountId={account.id} />
      </div>
    </header>
  );
}

function FollowButton({
  homepage,
  isLoading = false,
  isSmall = false,
}: {
  /**
   * Required but possibly undefined, so that the caller has to say when there is nothing to follow
   * yet.
   */
  homepage: AccountHomepageModel | undefined;
  isLoading?: boolean;
  /**
   * For the app bar: a compact button that doesn't stretch, has a shorter label and its own test
   * id.
   */
  isSmall?: boolean;
}) {
  const providers = useProviders();
  const follow = useAction(
    (accountId: string, isFollowing: boolean) => setFollowing(providers, { accountId, isFollowing }),
    showFailure,
  );
  // Has three values. False gives the filled button that invites to follow, true the outlined 已关注,
  // and undefined the outlined button with the inviting label.
  const isFollowing = homepage?.isFollowing;
  // Without a homepage there is no handler. A tap asks for the opposite of what is shown: with
  // isFollowing true it runs (id, false), which unfollows.
  return (
    <CorvaneButton
      type={isFollowing === false ? 'filled' : 'outlined'}
      size={isSmall ? 'compact' : 'medium'}
      expand={!isSmall}
      label={isFollowing ? '已关注' : isSmall ? '关注' : '+ 关注'}
      loading={isLoading}
      onPressed={homepage && (() => void follow.run(homepage.id, !isFollowing))}
      testId={isSmall ? 'customerWorkerHomeCollapsedFollow' : 'customerWorkerHomeFollow'}
    />
  );
}

function ConsultButton({ accountId }: { accountId: string }) {
  // May give nothing, in which case no button is drawn and the follow button stands alone in the
  // row.
  const chat = useChatWith(accountId, requestToast('暂时无法发起咨询，请稍后重试'));
  return (
    chat && (
      <CorvaneButton
        type="outlined"
        size="medium"
        expand
        label="咨询"
        loading={chat.isOpening}
        onPressed={chat.open}
        testId="customerWorkerHomePrivateMessage"
      />
    )
  );
}

/**
 * The name is handed on to the blocking step; it can be empty if neither the homepage nor the
 * caller has one.
 */
function MoreButton({ account, displayName }: { account: PublicAccount; displayName: string }) {
  const route = useRoute();
  const { confirmAndBlockAccount } = useAccountBlocking();
  // Stays busy from opening the sheet until the confirmation and the block are done, and the
  // button has no handler during that time, so a second tap can't open another sheet.
  const open = useAction(async () => {
    const action = { value: true, label: '拉黑该用户', destructive: true };
    // The only action carries the value true, so a falsy answer means that nothing was chosen.
    if (!(await showCorvaneCupertinoActionSheet(route, [action]))) return;
    await confirmAndBlockAccount({ accountId: account.id, displayName });
  });
  return (
    <CorvaneIconButton
      icon="more"
      size="large"
      semanticLabel="更多操作"
      onPressed={open.isBusy ? undefined : () => void open.run()}
      testId="customerWorkerHomeMore"
    />
  );
}
