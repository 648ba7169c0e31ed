/*
 * Shows technicians' posts as one list and decides when newer ones may join it. The controller
 * holds the posts; the page asks it to check when the tab becomes current or the app resumes.
 * Newer posts then either come in at once or wait behind a button that shows their count. Posts by
 * blocked authors are taken out between the provider and the rows.
 */
import { useEffect, useEffectEvent, useRef, useState } from 'react';
import type { PostModel } from '#api/social-content-models.ts';
import { useWithoutBlocked } from '#features/account-blocks/views.ts';
import { lifecycle } from '#runtime/lifecycle.ts';
import { useProviders, useValue } from '#runtime/providers/index.ts';
import { customerShellTabProvider } from '#shared/application/shell-tabs.ts';
import { CorvaneFrostedAppBar } from '#shared/ui/bars/corvane-frosted-app-bar.tsx';
import { CorvanePressable } from '#shared/ui/buttons/corvane-pressable.tsx';
import type { CorvaneListViewHandle } from '#shared/ui/lists/corvane-list-view.tsx';
import { LoadedList } from '#shared/ui/lists/loaded-list.tsx';
import { CorvaneEmpty } from '#shared/ui/states/corvane-empty.tsx';
import { CorvaneToast } from '#shared/ui/toast/corvane-toast.ts';
import { discoveryFeedControllerProvider } from '../application/discovery-feed-controller.ts';
import { socialContentErrorMessage } from '../domain/social-content-error-message.ts';
import { CorvaneFeedSkeleton } from './corvane-feed-skeleton.tsx';
import styles from './customer-post-feed-page.module.css';
import { FeedPostCard } from './feed-post-card.tsx';
import { PostsAvailabilityGate } from './posts-availability-gate.tsx';
import { usePostActions } from './use-post-actions.ts';

/**
 * For coming to the tab; check turns it into milliseconds, so the controller gets 60000.
 */
const secondsBetweenVisits = 60;
/**
 * For coming back to the app: 300000 once converted, five times the value for a visit.
 */
const secondsBetweenReturns = 300;

/** The customer's tab 发现: what technicians show of their days. */
export const CustomerPostFeedPage = () => (
  <PostsAvailabilityGate>
    <Feed />
  </PostsAvailabilityGate>
);

function Feed() {
  const providers = useProviders();
  const controller = providers.notifier(discoveryFeedControllerProvider);
  const hasPosts = useValue(discoveryFeedControllerProvider, ({ hasValue }) => hasValue);
  const newer = useValue(discoveryFeedControllerProvider, ({ value }) => value?.newer);
  const isCurrent = useValue(customerShellTabProvider, (tab) => tab === 'discover');
  const list = useRef<CorvaneListViewHandle>(null);
  const actions = usePostActions();
  // Made once, so the list gets the same builder on each render. It keeps the actions of the first
  // render, which must therefore stay usable as long as the page lives.
  const [postCard] = useState(() => (post: PostModel) => <FeedPostCard post={post} actions={actions} />);
  const withoutBlocked = useWithoutBlocked(authorIdOf);

  /** Whoever reads isn't interrupted: new posts come in by themselves only at the very top. */
  const check = useEffectEvent(async (seconds: number) => {
    // The order matters: a hidden tab stops before any request, and the position is read after the
    // wait, because the reader may have scrolled meanwhile.
    if (isCurrent && (await controller.check(seconds * 1000)) && list.current?.isNearTop()) {
      controller.showNewer();
    }
  });
  useEffect(() => {
    // Waits for the first posts, since there is nothing to compare with before them. It runs again
    // whenever the tab becomes current.
    if (isCurrent && hasPosts) void check(secondsBetweenVisits);
  }, [isCurrent, hasPosts]);
  // One listener serves the whole life of the page. As an effect event, check still sees the
  // current tab, so resuming on another tab asks for nothing.
  useEffect(() => lifecycle.listen((state) => state === 'resumed' && void check(secondsBetweenReturns)), []);

  return (
    <div className={styles.page}>
      <CorvaneFrostedAppBar title="发现" />
      <LoadedList
        ref={list}
        from={discoveryFeedControllerProvider}
        failure="动态加载失败"
        rowsOf={withoutBlocked}
        itemBuilder={postCard}
        separator={<div className={styles.line} />}
        topInset="calc(var(--safe-top) + 52px)"
        padding="0 max(0px, 50% - 320px) calc(32px + var(--safe-bottom))"
        loading={<CorvaneFeedSkeleton />}
        empty={<CorvaneEmpty fullPage type="activity" title="暂无动态" />}
        onRefresh={() => providers.refresh(discoveryFeedControllerProvider).catch(showFailure)}
        testId="customerPostFeed"
      />
      {newer && (
        <CorvanePressable
          className={styles.newer}
          onPressed={() => {
            // Unlike check, a tap brings the posts in from any scroll position, and then takes the
            // reader up to them.
            controller.showNewer();
            void list.current?.scrollToTop();
          }}
          testId="customerFeedNewPosts"
        >
          {`有 ${newer.count} 条新动态`}
        </CorvanePressable>
      )}
    </div>
  );
}

const showFailure = (error: unknown) => CorvaneToast.show(socialContentErrorMessage(error));
/**
 * A post without an author yields undefined instead of failing.
 */
const authorIdOf = ({ author }: PostModel) => author?.id;
