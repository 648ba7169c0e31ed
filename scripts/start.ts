import { RESPONSE_ALREADY_SENT } from '@hono/node-server/utils/response';
import { build, createServer } from 'vite';
import { builtPages, type Pages } from '#demo/pages.ts';
import { phoneFrameRoutes, phoneFrameScript } from '#demo/phone-frame.ts';
import { signInHelp } from '#demo/sign-in-help.ts';
import { startDemo } from '#demo/start-demo.ts';
import { timeZoneRoutes, timeZoneScript } from '#demo/time-zone.ts';

const port = Number(process.env.PORT || 5100);

/** Serves the sources themselves and reloads the page while you type. */
const livePages: Pages = async (server) => {
  process.env.APP_ENV = 'dev';
  const origin = `http://127.0.0.1:${port}`;
  process.env.API_BASE_URL = `${origin}/api/v1`;
  process.env.ALIPAY_PAYMENT_ORIGIN = origin;
  process.env.ALIPAY_WEB_ORIGIN = origin;
  const vite = await createServer({
    server: { middlewareMode: true, hmr: { server } },
    plugins: [{ name: 'demo-scripts', transformIndexHtml: (html) => withDemoScripts(withReload(html)) }],
  });
  return demoRoutes().all('*', (c) => {
    vite.middlewares(c.env.incoming, c.env.outgoing);
    return RESPONSE_ALREADY_SENT;
  });
};

/** After a change in `demo/`, Vite waits for the new server in a worker of a kind that the app's own policy forbids. */
const withReload = (html: string) => html.replace("object-src 'none'", "worker-src 'self' blob:; $&");

const demoRoutes = () => timeZoneRoutes().route('/', phoneFrameRoutes());

/** What only people need who try the app by hand. */
const withDemoScripts = (html: string) =>
  html.replace(
    '<head>',
    `$&<script src="${phoneFrameScript}"></script><script src="${timeZoneScript}"></script>`,
  );

async function chosenPages(): Promise<Pages> {
  if (process.argv.includes('--dev')) return livePages;
  await build({ logLevel: 'warn' });
  return async (server) => demoRoutes().route('/', await builtPages('dist', withDemoScripts)(server));
}

try {
  const { url } = await startDemo({
    port,
    pages: await chosenPages(),
    controlOverHttp: process.env.DEMO_CONTROL === 'on',
  });
  console.log(`\n澜栖汇 runs at ${url}\n`);
  console.log(signInHelp.how);
  for (const { phone, name, about } of signInHelp.accounts) console.log(`  ${phone}  ${name}  ${about}`);
} catch (error) {
  if ((error as NodeJS.ErrnoException).code !== 'EADDRINUSE') throw error;
  console.error(`Port ${port} is taken. Choose another one: PORT=${port + 1} npm start`);
  process.exit(1);
}
