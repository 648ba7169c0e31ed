import { Hono } from 'hono';
import type { DemoEnv } from './area.ts';

/** For the page's head. It tells where the browser is. */
export const timeZoneScript = '/demo/time-zone.js';

const script = `
  const { timeZone } = Intl.DateTimeFormat().resolvedOptions();
  fetch('/demo/time-zone', { method: 'PUT', body: timeZone });
`;

/**
 * Has the demo keep the browser's time. It may run in a container, in another time zone, and would propose times for a
 * visit that have passed for whoever looks at them.
 */
export function timeZoneRoutes(): Hono<DemoEnv> {
  const routes = new Hono<DemoEnv>();
  routes.get(timeZoneScript, (c) => c.body(script, 200, { 'Content-Type': 'text/javascript' }));
  routes.put('/demo/time-zone', async (c) => {
    const timeZone = await c.req.text();
    if (Intl.supportedValuesOf('timeZone').includes(timeZone)) process.env.TZ = timeZone;
    return c.body(null, 204);
  });
  return routes;
}
