/** What other features and the app's root need of blocked accounts. */
export {
  accountBlockRelationshipProvider,
  localBlockedAccountIdsProvider,
  setAccountBlocked,
} from './application/account-blocks.ts';
