import { socialContentApiProvider } from '#api/endpoints.ts';
import { signOutStepsProvider } from '#core/session/sign-out.ts';
import { whileSignedIn } from '#core/session/while-signed-in.ts';
import { postsEnabledProvider } from '#features/client-features/providers.ts';
import { AccountPostMediaCache } from '#features/content/data/account-post-media-cache.ts';
import { DiscoveryFeedLocalStore } from '#features/content/data/discovery-feed-local-store.ts';
import { remoteAccountContentRepository } from '#features/content/data/remote-account-content-repository.ts';
import { accountContentRepositoryProvider } from '#features/content/providers.ts';
import { files } from '#platform/files/index.ts';
import { fetchedAhead } from '#runtime/fetch-ahead.ts';
import { type Binding, fill, fillWith, overrideWith } from '#runtime/providers/index.ts';
import { customerRefreshesProvider } from '#shared/application/feature-slots.ts';

/** The first moments belong to what the person came for. */
const delayAfterStartMs = 4_000;

const openDatabase = fetchedAhead(async () => {
  const code = await import('#features/content/data/discovery-feed-database.ts');
  return code.discoveryFeedDatabase;
});

const discoveryFeedProvider = whileSignedIn(
  'discoveryFeed',
  (accountId) => new DiscoveryFeedLocalStore(openDatabase, accountId),
);

const ownMediaProvider = whileSignedIn(
  'ownPostMedia',
  (accountId) => new AccountPostMediaCache(files, accountId),
);

/** Posts, and people's public pages. */
export const contentBindings: readonly Binding[] = [
  overrideWith(accountContentRepositoryProvider, (ref) =>
    remoteAccountContentRepository(ref.watch(socialContentApiProvider), {
      feed: () => ref.read(discoveryFeedProvider),
      media: () => ref.read(ownMediaProvider),
    }),
  ),
  // The tab then shows the posts of the last visit at once.
  fillWith(customerRefreshesProvider, (ref) => {
    const warmUp = async () => ref.read(postsEnabledProvider) && (await openDatabase()).warmUp();
    const later = setTimeout(() => void warmUp().catch(() => undefined), delayAfterStartMs);
    ref.onDispose(() => clearTimeout(later));
    return {};
  }),
  fill(signOutStepsProvider, {
    loadCode: openDatabase,
    clearAccount: async (accountId) => {
      await new DiscoveryFeedLocalStore(openDatabase, accountId).clear();
      await (await openDatabase()).eraseDeleted();
    },
  }),
  fill(signOutStepsProvider, {
    clearAccount: (accountId) => new AccountPostMediaCache(files, accountId).clear(),
  }),
];
