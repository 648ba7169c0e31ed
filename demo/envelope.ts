import type { Context } from 'hono';
import type { ContentfulStatusCode } from 'hono/utils/http-status';

/** A refusal on its way out: throw it anywhere in a route and the client reads its code and message. */
export class Refusal extends Error {
  readonly status: ContentfulStatusCode;
  readonly code: string;
  readonly errors: unknown[] | undefined;

  constructor(status: ContentfulStatusCode, code: string, message: string, errors?: unknown[]) {
    super(message);
    this.status = status;
    this.code = code;
    this.errors = errors;
  }
}

export const succeed = (c: Context, data?: unknown, status: ContentfulStatusCode = 200) =>
  c.json({ success: true, data }, status);

export const refuse = (c: Context, { status, code, message, errors }: Refusal) =>
  c.json({ success: false, code, message, requestId: c.get('requestId'), errors }, status);
