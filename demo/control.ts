import { setTimeout as wait } from 'node:timers/promises';
import { RESPONSE_ALREADY_SENT } from '@hono/node-server/utils/response';
import type { MiddlewareHandler } from 'hono';
import type { ContentfulStatusCode } from 'hono/utils/http-status';
import type { DemoEnv } from './area.ts';
import { Refusal } from './envelope.ts';

/** A method and a path below `/api/v1`, such as `GET /customer/orders/*`. A `*` stands for one segment. */
export type RequestPattern = `${'GET' | 'POST' | 'PUT' | 'PATCH' | 'DELETE'} /${string}`;

/** What goes wrong with one request. */
export interface Fault {
  readonly delayMs?: number;
  readonly refuse?: {
    readonly status: ContentfulStatusCode;
    readonly code: string;
    readonly message: string;
  };
  /** The connection breaks: before the request takes effect, or after, so that only its answer is missing. */
  readonly lose?: 'request' | 'answer';
}

export interface LoggedRequest {
  readonly method: string;
  /** Below `/api/v1`, without the query. */
  readonly path: string;
  readonly query: Readonly<Record<string, string>>;
  readonly headers: Readonly<Record<string, string>>;
  /** What a JSON body said. */
  readonly body: unknown;
  /** Missing while the request runs, and for good when its connection broke. */
  status?: number;
}

/** Disturbs a running backend and lists what reached it. */
export interface DemoControl {
  /** Gives the next such request this fault. Several faults for the same requests are used up in their order. */
  disturb(requests: RequestPattern, fault: Fault): void;
  /** What came in since the start, the oldest first. */
  requests(pattern?: RequestPattern): LoggedRequest[];
  /** Moves the backend's clock on, past a deadline for example. */
  passTime(milliseconds: number): void;
  /** From now on nobody answers, reviews or pays out by themselves: the test plays them by the areas' actions. */
  takeOver(): void;
}

export function createControl(apiPath: string) {
  const faults: { requests: RequestPattern; fault: Fault }[] = [];
  const log: LoggedRequest[] = [];
  let passedMs = 0;
  let isTakenOver = false;

  const control: DemoControl = {
    disturb: (requests, fault) => void faults.push({ requests, fault }),
    requests: (pattern) => log.filter((request) => !pattern || matches(request, pattern)),
    passTime: (milliseconds) => {
      passedMs += milliseconds;
    },
    takeOver: () => {
      isTakenOver = true;
    },
  };

  const takeFault = (request: LoggedRequest): Fault => {
    const index = faults.findIndex(({ requests }) => matches(request, requests));
    return index < 0 ? {} : (faults.splice(index, 1)[0]?.fault ?? {});
  };

  const middleware: MiddlewareHandler<DemoEnv> = async (c, next) => {
    const isJson = c.req.header('content-type')?.startsWith('application/json');
    const request: LoggedRequest = {
      method: c.req.method,
      path: c.req.path.slice(apiPath.length),
      query: c.req.query(),
      headers: c.req.header(),
      body: isJson ? await c.req.json().catch(() => undefined) : undefined,
    };
    log.push(request);

    const { delayMs = 0, refuse, lose } = takeFault(request);
    await wait(delayMs);
    if (refuse) {
      request.status = refuse.status;
      throw new Refusal(refuse.status, refuse.code, refuse.message);
    }
    if (lose !== 'request') await next();
    if (lose) {
      c.env.incoming.socket.destroy();
      return RESPONSE_ALREADY_SENT;
    }
    request.status = c.res.status;
  };

  return {
    control,
    middleware,
    now: () => new Date(Date.now() + passedMs),
    isTakenOver: () => isTakenOver,
  };
}

export function matches(
  { method, path }: Pick<LoggedRequest, 'method' | 'path'>,
  pattern: RequestPattern,
): boolean {
  const wanted = pattern.split(/[ /]+/);
  const asked = `${method} ${path}`.split(/[ /]+/);
  return (
    wanted.length === asked.length && wanted.every((part, index) => part === '*' || part === asked[index])
  );
}
