import type { HttpBindings } from '@hono/node-server';
import type { Hono } from 'hono';
import type { Server } from 'socket.io';

/** What every route finds in its context. */
export type DemoEnv = { Bindings: HttpBindings; Variables: { requestId: string } };

/** What a running backend offers its areas. */
export interface Backend {
  /** Takes the routes, with paths below `/api/v1`. */
  readonly api: Hono<DemoEnv>;
  /** Takes pages at the address's root: those that a payment provider would show. */
  readonly site: Hono<DemoEnv>;
  readonly sockets: Server;
  /** The backend's clock. Tests move it on, so an area asks here and never `Date`. */
  now(): Date;
  /** A test plays the people who otherwise act by themselves. `timetable.byItself` asks this for every area. */
  isTakenOver(): boolean;
  /** Aborted when the backend ends. */
  readonly ending: AbortSignal;
  /** Another area's part. It opens on first use, so areas may lean on each other in any order. */
  use<Part extends AreaPart>(area: Area<Part>): Part;
}

/**
 * One subject of the backend, such as sign-in, orders or chats. `open` runs once for each start: what it keeps in
 * variables is the area's data, and what it returns is there for other areas and for tests.
 */
export interface Area<Part extends AreaPart = AreaPart> {
  readonly name: string;
  open(backend: Backend): Part;
}

export interface AreaPart {
  /** Let a test play the other side: `demo.use(orders).actions.accept(id)`. */
  // biome-ignore lint/suspicious/noExplicitAny: each action declares arguments of its own
  readonly actions?: Readonly<Record<string, (...args: any[]) => unknown>>;
}
