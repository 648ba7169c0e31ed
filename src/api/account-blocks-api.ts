import { AccountBlockRelationshipModel, BlockedAccountPageModel } from './account-blocks-models.ts';
import { type AccessToken, Endpoint, nothing, path } from './endpoint.ts';

/** The accounts that the signed-in one doesn't want to meet. */
export class AccountBlocksApi extends Endpoint {
  /** The first hundred. */
  list(accessToken: AccessToken) {
    return this.call('GET', path`/account/blocked-accounts`, BlockedAccountPageModel, {
      accessToken,
      query: { page: 1, pageSize: 100 },
    });
  }

  block(accessToken: AccessToken, accountId: string) {
    return this.call('PUT', path`/account/blocked-accounts/${accountId}`, nothing, { accessToken });
  }

  unblock(accessToken: AccessToken, accountId: string) {
    return this.call('DELETE', path`/account/blocked-accounts/${accountId}`, nothing, { accessToken });
  }

  relationship(accessToken: AccessToken, accountId: string) {
    return this.call(
      'GET',
      path`/account/blocked-accounts/${accountId}/relationship`,
      AccountBlockRelationshipModel,
      { accessToken },
    );
  }
}
