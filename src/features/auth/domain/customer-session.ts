/**
 * Who is signed in. It stays the same object until the person signs in or out, so caches and sockets can follow its
 * identity.
 */
export interface CustomerSession {
  readonly accountId: string;
  /** An earlier cancellation of the account couldn't be carried out. Known only right after signing in. */
  readonly cancellationBlocked: boolean;
  /** Signing in took a pending cancellation back. Known only right after signing in. */
  readonly cancellationRevoked: boolean;
  /** What became of the inviter's code. Known only right after signing in. */
  readonly invitationBindingStatus?: string;
}

export const restoredSession = (accountId: string): CustomerSession => ({
  accountId,
  cancellationBlocked: false,
  cancellationRevoked: false,
});
