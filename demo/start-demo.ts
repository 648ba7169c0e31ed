import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { getRequestListener } from '@hono/node-server';
import { serveStatic } from '@hono/node-server/serve-static';
import { Hono } from 'hono';
import { Server } from 'socket.io';
import type { Area, AreaPart, Backend } from './area.ts';
import { areas } from './areas.ts';
import { createControl, type DemoControl } from './control.ts';
import { Refusal, refuse } from './envelope.ts';
import { builtPages } from './pages.ts';

const API_PATH = '/api/v1';

export interface DemoOptions {
  /** 0 takes any free port. */
  readonly port: number;
  /** The folder with the built pages: `app/` and, where built, `lab/`. */
  readonly dist: string;
}

export interface Demo {
  /** The address of app and backend, without a slash at the end. */
  readonly url: string;
  readonly control: DemoControl;
  /** An area's part: its actions let a test play the other side. */
  use<Part extends AreaPart>(area: Area<Part>): Part;
  close(): Promise<void>;
}

/** Starts a backend with data of its own, which serves the app too. */
export async function startDemo({ port, dist }: DemoOptions): Promise<Demo> {
  const app = new Hono();
  const server = createServer(getRequestListener(app.fetch));
  // Chromium repeats a request whose kept connection breaks: every cut answer would come twice.
  server.maxRequestsPerSocket = 1;
  const sockets = new Server(server, { serveClient: false });

  const { control, middleware, now } = createControl(API_PATH);
  const api = new Hono();
  const parts = new Map<Area, AreaPart>();
  const backend: Backend = { api, sockets, now, use };
  function use<Part extends AreaPart>(area: Area<Part>): Part {
    const part = (parts.get(area) as Part | undefined) ?? area.open(backend);
    parts.set(area, part);
    return part;
  }
  for (const area of areas) use(area);

  let lastRequest = 0;
  app.use(`${API_PATH}/*`, async (c, next) => {
    lastRequest += 1;
    c.set('requestId' as never, `demo-${lastRequest}` as never);
    await next();
    c.header('Date', now().toUTCString());
  });
  app.use(`${API_PATH}/*`, middleware as never);
  app.route(API_PATH, api);
  app.get(
    '/demo/media/*',
    serveStatic({ root: new URL('.', import.meta.url).pathname.replace(/\/demo\/$/, '') }),
  );
  app.route('/', builtPages(dist));
  app.notFound((c) => refuse(c, new Refusal(404, 'NOT_FOUND', '请求的内容不存在')));
  app.onError((error, c) => {
    if (error instanceof Refusal) return refuse(c, error);
    console.error(error);
    return refuse(c, new Refusal(500, 'INTERNAL_ERROR', '服务器开小差了，请稍后重试'));
  });

  await new Promise<void>((resolve, reject) => {
    server.once('error', reject).listen(port, '127.0.0.1', resolve);
  });
  return {
    url: `http://127.0.0.1:${(server.address() as AddressInfo).port}`,
    control,
    use,
    close: async () => {
      server.closeAllConnections();
      await sockets.close();
    },
  };
}
