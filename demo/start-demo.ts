import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { fileURLToPath } from 'node:url';
import { getRequestListener } from '@hono/node-server';
import { serveStatic } from '@hono/node-server/serve-static';
import { Hono, type MiddlewareHandler } from 'hono';
import { secureHeaders } from 'hono/secure-headers';
import { Server } from 'socket.io';
import type { Area, AreaPart, Backend, DemoEnv } from './area.ts';
import { areas as allAreas } from './areas.ts';
import { createControl, type DemoControl } from './control.ts';
import { controlRoutes } from './control-routes.ts';
import { Refusal, refuse } from './envelope.ts';
import type { Pages } from './pages.ts';

const apiPath = '/api/v1';

/** Browsers complain about these headers where a page comes without TLS from another machine. */
const onPlainHttp = {
  strictTransportSecurity: false,
  crossOriginOpenerPolicy: false,
  originAgentCluster: false,
};

interface DemoOptions {
  /** Any free one when left out. */
  readonly port?: number;
  readonly pages: Pages;
  /** Also offers the control under `/demo/control/`, to anyone who reaches the address. */
  readonly controlOverHttp?: boolean;
  readonly areas?: readonly Area[];
}

export interface Demo {
  /** The one address of app and backend, without a slash at its end. */
  readonly url: string;
  readonly control: DemoControl;
  /** The running part of an area, with the actions that play the other side. */
  readonly use: Backend['use'];
  close(): Promise<void>;
}

/** Starts a backend with data of its own and serves the app from the same address. */
export async function startDemo({
  port = 0,
  pages,
  controlOverHttp = false,
  areas = allAreas,
}: DemoOptions): Promise<Demo> {
  const app = new Hono<DemoEnv>();
  const server = createServer(getRequestListener(app.fetch));
  // Chromium quietly repeats a request whose reused connection breaks, so that no loss would ever be noticed.
  server.maxRequestsPerSocket = 1;
  const sockets = new Server(server, { serveClient: false, destroyUpgrade: false });
  const { control, middleware, now, isTakenOver } = createControl(apiPath);

  app.use(secureHeaders(onPlainHttp));
  app.use(`${apiPath}/*`, numbered(), dated(now), middleware);
  const api = new Hono<DemoEnv>();
  const site = new Hono<DemoEnv>();
  const end = new AbortController();
  const use = openAreas(areas, { api, site, sockets, now, isTakenOver, ending: end.signal });
  app.route(apiPath, api);
  app.route('/', site);
  app.get('/demo/media/*', serveStatic({ root: fileURLToPath(new URL('..', import.meta.url)) }));
  if (controlOverHttp) app.route('/demo/control', controlRoutes(control, areas, use));
  app.route('/', await pages(server));
  app.notFound((c) => refuse(c, new Refusal(404, 'NOT_FOUND', '请求的内容不存在')));
  app.onError((error, c) => {
    if (error instanceof Refusal) return refuse(c, error);
    const clientLeft = (error as NodeJS.ErrnoException).code === 'ECONNRESET';
    if (!clientLeft) console.error(error);
    return refuse(c, new Refusal(500, 'INTERNAL_ERROR', '服务暂时不可用，请稍后重试'));
  });

  await new Promise<void>((resolve, reject) => {
    server.once('error', reject).listen(port, '127.0.0.1', resolve);
  });
  return {
    url: `http://127.0.0.1:${(server.address() as AddressInfo).port}`,
    control,
    use,
    close: async () => {
      end.abort();
      const closed = sockets.close();
      server.closeAllConnections();
      await closed;
    },
  };
}

function openAreas(areas: readonly Area[], shared: Omit<Backend, 'use'>): Backend['use'] {
  const parts = new Map<Area, AreaPart>();
  const use: Backend['use'] = <Part extends AreaPart>(area: Area<Part>) => {
    const part = parts.get(area) ?? area.open({ ...shared, use });
    parts.set(area, part);
    return part as Part;
  };
  for (const area of areas) use(area);
  return use;
}

function numbered(): MiddlewareHandler<DemoEnv> {
  let count = 0;
  return async (c, next) => {
    count += 1;
    c.set('requestId', `demo-${count}`);
    await next();
  };
}

/** The client sets its clock by this header. */
function dated(now: Backend['now']): MiddlewareHandler<DemoEnv> {
  return async (c, next) => {
    await next();
    c.header('Date', now().toUTCString());
  };
}
