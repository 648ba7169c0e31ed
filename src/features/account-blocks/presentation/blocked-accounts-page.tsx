/*
 * Shows the black list and lets the person take accounts off it. The loaded list supplies the
 * details and the local id set decides which entries are still drawn, so a row needs to be in
 * both. Removing asks first, then runs `setAccountBlocked`, whose mark in the set hides the row
 * while the list is loaded again.
 */
import type { BlockedAccountModel } from '#api/account-blocks-models.ts';
import { useRoute } from '#runtime/navigation/index.ts';
import { useProviders, useValue } from '#runtime/providers/index.ts';
import { CorvaneAppBar } from '#shared/ui/bars/corvane-app-bar.tsx';
import { CorvanePage } from '#shared/ui/bars/corvane-page.tsx';
import { useAction } from '#shared/ui/buttons/use-action.ts';
import { useAttempt } from '#shared/ui/buttons/use-attempt.ts';
import { showCorvaneConfirmDialog } from '#shared/ui/dialogs/show-corvane-confirm-dialog.tsx';
import { CorvaneListView } from '#shared/ui/lists/corvane-list-view.tsx';
import { CorvaneEmpty } from '#shared/ui/states/corvane-empty.tsx';
import { CorvaneFetchErrorState } from '#shared/ui/states/corvane-fetch-error-state.tsx';
import { CorvaneSkeleton } from '#shared/ui/states/corvane-skeleton.tsx';
import { CorvaneSurfaceCard } from '#shared/ui/surfaces/corvane-surface-card.tsx';
import { requestToast } from '#shared/ui/toast/failure-toast.ts';
import {
  blockedAccountsProvider,
  localBlockedAccountIdsProvider,
  setAccountBlocked,
} from '../application/account-blocks.ts';
import styles from './blocked-accounts-page.module.css';
import { CorvaneBlockedAccountCard } from './corvane-blocked-account-card.tsx';

/** The people whom the signed-in person has blocked, and the way off the list. */
export function BlockedAccountsPage() {
  const providers = useProviders();
  // Until a list has been loaded its value is `undefined`, and so are the `items` below. That
  // keeps "not loaded" apart from an empty list.
  const accounts = useValue(blockedAccountsProvider);
  // Loading the list fills this set before it returns the items, so fresh entries aren't filtered
  // away.
  const blockedIds = useValue(localBlockedAccountIdsProvider);
  const attempt = useAttempt(requestToast('刷新失败，请重试'));
  return (
    <CorvanePage
      appBar={<CorvaneAppBar title="黑名单" />}
      backgroundColor="surface"
      className={styles.content}
    >
      <CorvaneListView
        // Whoever was taken off the list goes at once, not when it was loaded again.
        items={accounts.value?.filter(({ id }) => blockedIds.has(id))}
        itemKey={accountId}
        itemBuilder={blockedAccount}
        gap={12}
        rowHeight={96}
        padding="20px 12px calc(32px + var(--safe-bottom))"
        placeholder={
          accounts.hasError ? (
            <CorvaneFetchErrorState
              error={accounts.error}
              title="黑名单加载失败"
              onRetry={() => providers.reset(blockedAccountsProvider)}
            />
          ) : (
            <BlockedAccountsLoading />
          )
        }
        empty={<CorvaneEmpty fullPage type="data" title="暂无拉黑账号" />}
        onRefresh={() => attempt(() => providers.refresh(blockedAccountsProvider))}
      />
    </CorvanePage>
  );
}

/**
 * These two stand outside the component so that the list gets the same functions on every render.
 */
const accountId = ({ id }: BlockedAccountModel) => id;
const blockedAccount = (account: BlockedAccountModel) => <BlockedAccount account={account} />;

function BlockedAccount({ account }: { account: BlockedAccountModel }) {
  const { id, displayName, avatarUrl, blockedAt } = account;
  const providers = useProviders();
  const route = useRoute();
  // Reads the command's lane for this account, so the button also shows a change to it that was
  // started elsewhere.
  const isBusy = useValue(setAccountBlocked.lane({ accountId: id })) !== undefined;
  const remove = useAction(async () => {
    const confirmed = await showCorvaneConfirmDialog(route, '确认移除', `将“${displayName}”移出黑名单？`, {
      message: '移除后将解除你对该账号的拉黑限制。',
    });
    // Anything but a yes ends here, before a request is sent and without a success text.
    if (!confirmed) return;
    // Rejects when the backend refuses, so the success text below is returned only after the
    // account was really unblocked.
    await setAccountBlocked(providers, { accountId: id, isBlocked: false });
    return { success: '已移出黑名单' };
  }, requestToast());
  return (
    <CorvaneBlockedAccountCard
      displayName={displayName}
      avatarUrl={avatarUrl}
      blockedAt={blockedAt}
      removing={isBusy}
      onRemove={() => void remove.run()}
      testId={`blockedAccount_${id}`}
    />
  );
}

/**
 * The names in the array serve only as React keys for three equal cards. The 60 by 60 block has
 * the size of the real card's avatar, whose radius is 30.
 */
const BlockedAccountsLoading = () => (
  <div className={styles.loading} role="status" aria-label="黑名单加载中">
    {['first', 'second', 'third'].map((card) => (
      <CorvaneSurfaceCard key={card} padding={16} className={styles.waiting}>
        <CorvaneSkeleton width={60} height={60} />
        <div className={styles.lines}>
          <CorvaneSkeleton width={80} height={16} />
          <CorvaneSkeleton width={112} height={12} />
        </div>
      </CorvaneSurfaceCard>
    ))}
  </div>
);
