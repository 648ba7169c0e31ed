import type { HttpBindings } from '@hono/node-server';
import { RESPONSE_ALREADY_SENT } from '@hono/node-server/utils/response';
import type { MiddlewareHandler } from 'hono';
import type { ContentfulStatusCode } from 'hono/utils/http-status';
import { Refusal, refuse } from './envelope.ts';

/** A method and a path below `/api/v1`, such as `GET /customer/orders/*`. A `*` stands for one segment. */
export type RequestPattern = `${'GET' | 'POST' | 'PUT' | 'PATCH' | 'DELETE'} /${string}`;

/** What happens to one answer: it may come late, be a refusal, or get lost before or after its request took effect. */
export interface Fault {
  readonly delayMs?: number;
  readonly then?: 'cut' | 'apply and cut' | { status: ContentfulStatusCode; code: string; message: string };
}

export interface LoggedRequest {
  readonly method: string;
  /** Below `/api/v1`, without the query. */
  readonly path: string;
  readonly query: Readonly<Record<string, string>>;
  readonly headers: Readonly<Record<string, string>>;
  /** The read JSON, for requests that carry some. */
  readonly body: unknown;
  /** Absent until the answer left, and when it was cut. */
  status?: number;
}

/** Lets a test disturb the backend and see what reached it. */
export interface DemoControl {
  /** Disturbs the next answer to such a request; several faults for one pattern are used up in turn. */
  next(pattern: RequestPattern, fault: Fault): void;
  /** What came in since the start, oldest first. */
  requests(pattern?: RequestPattern): readonly LoggedRequest[];
  /** Moves the backend's clock on, for what expires. */
  passTime(milliseconds: number): void;
}

type DemoEnv = { Bindings: HttpBindings };

export function createControl(apiPath: string) {
  const faults: { pattern: RequestPattern; fault: Fault }[] = [];
  const log: LoggedRequest[] = [];
  let clockLead = 0;

  const control: DemoControl = {
    next: (pattern, fault) => void faults.push({ pattern, fault }),
    requests: (pattern) => (pattern ? log.filter((request) => matches(pattern, request)) : [...log]),
    passTime: (milliseconds) => {
      clockLead += milliseconds;
    },
  };

  const middleware: MiddlewareHandler<DemoEnv> = async (c, next) => {
    const json = c.req.header('content-type')?.startsWith('application/json');
    const request: LoggedRequest = {
      method: c.req.method,
      path: c.req.path.slice(apiPath.length),
      query: c.req.query(),
      headers: c.req.header(),
      body: json ? await c.req.json().catch(() => undefined) : undefined,
    };
    log.push(request);

    const index = faults.findIndex(({ pattern }) => matches(pattern, request));
    const { delayMs = 0, then } = faults.splice(index, index < 0 ? 0 : 1)[0]?.fault ?? {};
    if (delayMs > 0) await new Promise((resolve) => setTimeout(resolve, delayMs));
    if (then === 'apply and cut') await next();
    if (then === 'cut' || then === 'apply and cut') {
      c.env.incoming.socket.destroy();
      return RESPONSE_ALREADY_SENT;
    }
    if (then) c.res = refuse(c, new Refusal(then.status, then.code, then.message));
    else await next();
    request.status = c.res.status;
  };

  return { control, middleware, now: () => new Date(Date.now() + clockLead) };
}

function matches(pattern: RequestPattern, { method, path }: LoggedRequest): boolean {
  const [wantedMethod, wantedPath = ''] = pattern.split(' ');
  const wanted = wantedPath.split('/');
  const segments = path.split('/');
  return (
    method === wantedMethod &&
    wanted.length === segments.length &&
    wanted.every((segment, index) => segment === '*' || segment === segments[index])
  );
}
