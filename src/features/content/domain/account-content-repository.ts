import { ApiException } from '#api/client/errors.ts';
import { type PostMediaVariant, publishedMediaUrl } from '#api/social-content-models.ts';
import { apiBaseUrlProvider } from '#core/config/app-config.ts';
import { port, provider } from '#runtime/providers/index.ts';
import type { remoteAccountContentRepository } from '../data/remote-account-content-repository.ts';

/** What accounts show to everybody. */
export type AccountContentRepository = ReturnType<typeof remoteAccountContentRepository>;

export const accountContentRepositoryProvider = port<AccountContentRepository>('AccountContentRepository');

/** Where anybody can load a picture of a published post. */
export const publicPostMediaUrlProvider = provider(
  'publicPostMediaUrl',
  (ref) => {
    const apiBaseUrl = ref.read(apiBaseUrlProvider);
    return (mediaId: string, variant: PostMediaVariant) => publishedMediaUrl(apiBaseUrl, mediaId, variant);
  },
  { keep: true },
);

/** One of the two people has blocked the other. */
export const isAccountInteractionBlocked = (error: unknown) =>
  error instanceof ApiException && error.error.code === 'ACCOUNT_INTERACTION_BLOCKED';
