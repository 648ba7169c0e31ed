import { accountBlocksRepositoryProvider } from '#features/account-blocks/providers.ts';
import { accountContentRepositoryProvider } from '#features/content/providers.ts';
import { type Binding, override } from '#runtime/providers/index.ts';
import type { Network } from './network-bindings.ts';

/** What accounts show to each other, and whom they don't want to meet. */
export const contentBindings = ({ signedIn }: Network): readonly Binding[] => [
  override(
    accountContentRepositoryProvider,
    signedIn(async () => (await import('#api/social-content-api.ts')).SocialContentApi),
  ),
  override(
    accountBlocksRepositoryProvider,
    signedIn(async () => (await import('#api/account-blocks-api.ts')).AccountBlocksApi),
  ),
];
