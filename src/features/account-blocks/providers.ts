/** What other features and the application's root need of blocked accounts. */
export {
  accountBlockCommandProvider,
  accountBlockRelationshipProvider,
  localBlockedAccountIdsProvider,
} from './application/account-blocks.ts';
export { accountBlocksRepositoryProvider } from './domain/account-blocks-repository.ts';
