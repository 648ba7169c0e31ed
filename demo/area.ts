import type { Hono } from 'hono';
import type { Server } from 'socket.io';

/** What an area's part of the backend may offer. Its state lives in the closure of `open`. */
export interface AreaPart {
  /** Plays the other side in a test: `demo.use(orders).actions.accept(id)`, or over HTTP by area and action name. */
  // biome-ignore lint/suspicious/noExplicitAny: each action declares arguments of its own
  readonly actions?: Record<string, (...args: any[]) => unknown>;
}

/** One subject of the backend (sign-in, orders, chats …): its routes, socket events and data, made anew for each start. */
export interface Area<Part extends AreaPart = AreaPart> {
  readonly name: string;
  open(backend: Backend): Part;
}

/** What a running backend gives its areas. */
export interface Backend {
  /** Routes below `/api/v1`. */
  readonly api: Hono;
  readonly sockets: Server;
  /** The backend's clock. Tests can move it, so an area asks here and never `Date`. */
  now(): Date;
  /** The part of another area, opened on first use: areas may lean on each other in any order. */
  use<Part extends AreaPart>(area: Area<Part>): Part;
}
