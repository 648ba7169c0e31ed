import { lazyPage, type Navigator } from '#runtime/navigation/index.ts';

const customerInvitationPage = lazyPage(() =>
  import('./presentation/customer-invitation-page.tsx').then((module) => module.CustomerInvitationPage),
);

export const openInvitation = (navigator: Navigator) =>
  navigator.push(customerInvitationPage(), { name: 'invitation' });

const inviterBindingPage = lazyPage(() =>
  import('./presentation/inviter-binding-page.tsx').then((module) => module.InviterBindingPage),
);

export const openInviterBinding = (navigator: Navigator) =>
  navigator.push(inviterBindingPage(), { name: 'inviterBinding' });
