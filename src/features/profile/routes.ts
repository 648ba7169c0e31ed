/*
 * Offers one function per page of the profile feature, so that callers open a page without
 * importing its component. Each page is wrapped by `lazyPage` around a dynamic import, which keeps
 * its module out of the initial load of this one. An opener builds the page with its props, pushes
 * it on the given navigator under a route name of its own, and returns what `push` returns.
 */
import type { AccountBindingProvider } from '#api/account-bindings-models.ts';
import type { AccountProfileModel } from '#api/account-profile-models.ts';
import { lazyPage, type Navigator } from '#runtime/navigation/index.ts';
import type { AppMode } from '#shared/application/app-mode.ts';

/**
 * The import sits inside a function, so it doesn't start when this module is evaluated. The `then`
 * picks the named export, since the module object itself is not a component.
 */
const editProfilePage = lazyPage(() =>
  import('./presentation/edit-profile-page.tsx').then((module) => module.EditProfilePage),
);
/**
 * The caller has to have the profile already; it goes to the page as a prop instead of being
 * looked up here.
 */
export const openProfileEditor = (navigator: Navigator, profile: AccountProfileModel) =>
  navigator.push(editProfilePage({ profile }), { name: 'editProfile' });

const settingsPage = lazyPage(() =>
  import('./presentation/settings-page.tsx').then((module) => module.SettingsPage),
);
/**
 * The mode is fixed by the caller at the time of opening and passed on as a prop.
 */
export const openSettings = (navigator: Navigator, mode: AppMode) =>
  navigator.push(settingsPage({ mode }), { name: 'settings' });

const systemPermissionPage = lazyPage(() =>
  import('./presentation/system-permission-page.tsx').then((module) => module.SystemPermissionPage),
);
export const openSystemPermissions = (navigator: Navigator) =>
  navigator.push(systemPermissionPage(), { name: 'systemPermissions' });

const accountSecurityPage = lazyPage(() =>
  import('./presentation/account-security-page.tsx').then((module) => module.AccountSecurityPage),
);
export const openAccountSecurity = (navigator: Navigator) =>
  navigator.push(accountSecurityPage(), { name: 'accountSecurity' });

const accountBindingsPage = lazyPage(() =>
  import('./presentation/account-bindings-page.tsx').then((module) => module.AccountBindingsPage),
);
export const openAccountBindings = (navigator: Navigator) =>
  navigator.push(accountBindingsPage(), { name: 'accountBindings' });

const bindEmailPage = lazyPage(() =>
  import('./presentation/bind-email-page.tsx').then((module) => module.BindEmailPage),
);
export const openEmailBinding = (navigator: Navigator) =>
  navigator.push(bindEmailPage(), { name: 'bindEmail' });

const manageAccountBindingPage = lazyPage(() =>
  import('./presentation/manage-account-binding-page.tsx').then((module) => module.ManageAccountBindingPage),
);
/**
 * The page differs by `provider`, but the route name is the same for each of them, so the name
 * alone doesn't tell which binding is open.
 */
export const openSocialBinding = (navigator: Navigator, provider: AccountBindingProvider) =>
  navigator.push(manageAccountBindingPage({ provider }), { name: 'socialBinding' });

const changePasswordPage = lazyPage(() =>
  import('./presentation/change-password-page.tsx').then((module) => module.ChangePasswordPage),
);
/** Takes what the code can be sent to: at least one of them. */
export const openPasswordChange = (
  navigator: Navigator,
  contacts: { readonly maskedPhone: string | undefined; readonly email: string | undefined },
) => navigator.push(changePasswordPage(contacts), { name: 'changePassword' });

const accountCancellationPage = lazyPage(() =>
  import('./presentation/account-cancellation-page.tsx').then((module) => module.AccountCancellationPage),
);
export const openAccountCancellation = (navigator: Navigator) =>
  navigator.push(accountCancellationPage(), { name: 'accountCancellation' });

/**
 * Renaming the exported component means changing this selector too.
 */
const workerGalleryPage = lazyPage(() =>
  import('./presentation/worker-gallery-page.tsx').then((module) => module.WorkerGalleryPage),
);
export const openWorkerGallery = (navigator: Navigator) =>
  navigator.push(workerGalleryPage(), { name: 'workerGallery' });

const workerPublicProfilePage = lazyPage(() =>
  import('./presentation/worker-public-profile-page.tsx').then((module) => module.WorkerPublicProfilePage),
);
/**
 * Takes no profile, unlike `openProfileEditor`: the page reads it from its provider.
 */
export const openWorkerPublicProfile = (navigator: Navigator) =>
  navigator.push(workerPublicProfilePage(), { name: 'workerPublicProfile' });
