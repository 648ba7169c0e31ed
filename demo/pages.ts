import { existsSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import { serveStatic } from '@hono/node-server/serve-static';
import { Hono } from 'hono';

/** The built app at `/` and, where it was built, the lab at `/lab/`. */
export function builtPages(dist: string) {
  const pages = new Hono();
  pages.use(async (c, next) => {
    await next();
    c.header('X-Content-Type-Options', 'nosniff');
    c.header('Referrer-Policy', 'no-referrer');
  });
  pages.get('/', (c) => c.html(withAddress(join(dist, 'app/index.html'), c.req.url)));
  pages.get('/lab/:page{.+\\.html}', (c, next) => {
    const file = join(dist, 'lab', c.req.param('page'));
    return existsSync(file) ? c.html(withAddress(file, c.req.url)) : next();
  });
  pages.get('/lab/*', serveStatic({ root: dist }));
  pages.get('/*', serveStatic({ root: join(dist, 'app') }));
  return pages;
}

/** One build serves any port: the page learns where its backend is from the server that sent it. */
export function withAddress(file: string, requestUrl: string): string {
  const { origin } = new URL(requestUrl);
  return readFileSync(file, 'utf8').replace(
    /(<meta name="api-base-url" content=")[^"]*/,
    `$1${origin}/api/v1`,
  );
}
