import { RESPONSE_ALREADY_SENT } from '@hono/node-server/utils/response';
import { build, createServer } from 'vite';
import { demoPassword } from '#demo/areas/sessions.ts';
import { builtPages, type Pages } from '#demo/pages.ts';
import { people, smsCode } from '#demo/people.ts';
import { startDemo } from '#demo/start-demo.ts';
import { timeZoneRoutes, timeZoneScript } from '#demo/time-zone.ts';
import { technicians } from '#demo/world/technicians.ts';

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
    plugins: [{ name: 'time-zone', transformIndexHtml: withTimeZone }],
  });
  return timeZoneRoutes().all('*', (c) => {
    vite.middlewares(c.env.incoming, c.env.outgoing);
    return RESPONSE_ALREADY_SENT;
  });
};

const withTimeZone = (html: string) => html.replace('</head>', `<script src="${timeZoneScript}"></script>$&`);

async function chosenPages(): Promise<Pages> {
  if (process.argv.includes('--dev')) return livePages;
  await build({ logLevel: 'warn' });
  return async (server) => timeZoneRoutes().route('/', await builtPages('dist', withTimeZone)(server));
}

try {
  const { url } = await startDemo({
    port,
    pages: await chosenPages(),
    controlOverHttp: process.env.DEMO_CONTROL === 'on',
  });
  console.log(`\n澜栖汇 runs at ${url}\n`);
  console.log(`Sign in by text message (the code is always ${smsCode}) or by password (${demoPassword}):`);
  for (const { phone, name, about } of people) console.log(`  ${phone}  ${name}  ${about}`);
  console.log(`  ${technicians[0]?.phone} and up: the other technicians`);
} catch (error) {
  if ((error as NodeJS.ErrnoException).code !== 'EADDRINUSE') throw error;
  console.error(`Port ${port} is taken. Choose another one: PORT=${port + 1} npm start`);
  process.exit(1);
}
