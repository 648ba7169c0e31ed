import { lazyPage } from '#runtime/navigation/index.ts';

/** Shown while nobody is signed in. It opens the other sign-in pages itself. */
export const loginPage = lazyPage(() => import('./presentation/login-page.tsx').then((m) => m.LoginPage));

/** Shown when the stored sign-in could not be restored. */
export const authRecoveryPage = lazyPage(() =>
  import('./presentation/auth-recovery-page.tsx').then((m) => m.AuthRecoveryPage),
);
