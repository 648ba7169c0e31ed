/** What the application's root needs of invitations. */
export { customerInvitationRepositoryProvider } from './domain/customer-invitation-repository.ts';
