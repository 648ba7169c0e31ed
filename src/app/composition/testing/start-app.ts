/*
 * Builds the app's container against the demo world's backend and hands it over once
 * authentication has settled on signed out.
 */
import type { World } from '#demo/testing/open-world.ts';
import { authProvider } from '#features/auth/providers.ts';
import { type Binding, Container } from '#runtime/providers/index.ts';
import { bindingsFor } from '../index.ts';

/** Starts the real app without its pages. Nobody is signed in yet. */
export async function startApp({ apiBase }: World, otherParts: readonly Binding[] = []): Promise<Container> {
  const site = 'https://pay.test';
  const alipay = { paymentOrigin: site, webOrigin: site, appHost: '', appPackage: '' };
  const app = new Container([
    ...bindingsFor({ environment: 'test', apiBaseUrl: apiBase, alipay }),
    ...otherParts,
  ]);
  // Only 'unauthenticated' resolves this, so a world that starts with somebody signed in would
  // wait here without end.
  await new Promise<void>((resolve) => {
    app.listen(authProvider, ({ status }) => status === 'unauthenticated' && resolve(), true);
  });
  return app;
}
