import { existsSync } from 'node:fs';
import { readFile } from 'node:fs/promises';
import type { Server } from 'node:http';
import { join } from 'node:path';
import { serveStatic } from '@hono/node-server/serve-static';
import { Hono } from 'hono';
import type { DemoEnv } from './area.ts';

/** Answers what isn't the backend's: the app's own pages and files. */
export type Pages = (server: Server) => Hono<DemoEnv> | Promise<Hono<DemoEnv>>;

/** The built app at `/` and, where it was built, the lab at `/lab/`. */
export function builtPages(dist: string, changed = (html: string) => html): Pages {
  return () => {
    const routes = new Hono<DemoEnv>();
    routes.get('/', async (c) => c.html(changed(await pageFor(c.req.url, join(dist, 'app/index.html')))));
    routes.get('/lab/:page{.+\\.html}', async (c, next) => {
      const file = join(dist, 'lab', c.req.param('page'));
      return existsSync(file) ? c.html(await pageFor(c.req.url, file)) : next();
    });
    routes.get('/lab/*', serveStatic({ root: dist }));
    routes.get(
      '/assets/*',
      serveStatic({
        root: join(dist, 'app'),
        // A changed file has another name.
        onFound: (_, c) => c.header('Cache-Control', 'private, max-age=86400'),
      }),
    );
    return routes;
  };
}

/** One build serves any port: the page reads from its head where its backend is. */
async function pageFor(requestUrl: string, file: string): Promise<string> {
  const { origin } = new URL(requestUrl);
  const configuration = `
    <meta name="app-env" content="dev">
    <meta name="api-base-url" content="${origin}/api/v1">
    <meta name="alipay-payment-origin" content="${origin}">
    <meta name="alipay-web-origin" content="${origin}">`;
  return (await readFile(file, 'utf8')).replace('<head>', `$&${configuration}`);
}
