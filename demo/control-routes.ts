/*
 * Turns HTTP requests into calls on the control and on the areas' actions, and wraps what they
 * return with `succeed`.
 */
import { Hono } from 'hono';
import type { Area, Backend } from './area.ts';
import type { DemoControl, RequestPattern } from './control.ts';
import { Refusal, succeed } from './envelope.ts';

/** The control for whoever isn't in this process, such as a host on a phone. */
export function controlRoutes(control: DemoControl, areas: readonly Area[], use: Backend['use']) {
  const routes = new Hono();
  routes.get('/requests', (c) => succeed(c, control.requests()));
  routes.post('/disturb', async (c) => {
    // Whatever the body holds beside `requests` becomes the fault.
    const { requests, ...fault } = await c.req.json();
    if (!isPattern(requests)) {
      throw new Refusal(400, 'BAD_PATTERN', 'Name the requests, such as "GET /customer/orders/*"');
    }
    return succeed(c, control.disturb(requests, fault));
  });
  routes.post('/pass-time', async (c) => succeed(c, control.passTime((await c.req.json()).milliseconds)));
  routes.post('/take-over', (c) => succeed(c, control.takeOver()));
  routes.post('/:area/:action', async (c) => {
    const area = areas.find(({ name }) => name === c.req.param('area'));
    const actions = area && use(area).actions;
    const name = c.req.param('action');
    // Only own properties count as actions, so an inherited name such as `toString` gets the same
    // 404 as an unknown area.
    if (!actions || !Object.hasOwn(actions, name)) throw new Refusal(404, 'NOT_FOUND', 'No such action');
    // The body has to be a JSON array, since its entries become the action's arguments in order;
    // `[]` calls it with none.
    return succeed(c, await actions[name]?.(...(await c.req.json())));
  });
  return routes;
}

const isPattern = (value: unknown): value is RequestPattern =>
  typeof value === 'string' && /^(GET|POST|PUT|PATCH|DELETE) \//.test(value);
