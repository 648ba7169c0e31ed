/*
 * Starts a demo backend for the caller and hands back its address with two helpers: one builds
 * typed endpoint objects, the other turns a phone number into an access token.
 */
import { Hono } from 'hono';
import { AuthApi } from '#api/auth-api.ts';
import { ApiClient } from '#api/client/api-client.ts';
import { demoPassword } from '../areas/sessions.ts';
import { type Demo, startDemo } from '../start-demo.ts';

/**
 * Both helpers share this client. It reports no app version.
 */
const client = new ApiClient({ readVersion: async () => undefined });

/** A backend without pages, whose people use the app's own endpoints. */
export async function openWorld() {
  const demo = await startDemo({ pages: () => new Hono() });
  const apiBase = `${demo.url}/api/v1`;
  return {
    demo,
    apiBase,
    endpoint: <Api>(Endpoint: new (client: ApiClient, apiBase: string) => Api) =>
      new Endpoint(client, apiBase),
    // The phone number doubles as device id, so each number keeps one device across sign-ins.
    signIn: async ({ phone }: { readonly phone: string }) => {
      const session = await new AuthApi(client, apiBase).loginWithPassword(phone, demoPassword, {
        deviceId: phone,
      });
      return session.accessToken;
    },
  };
}
export type World = Awaited<ReturnType<typeof openWorld>> & { readonly demo: Demo };
