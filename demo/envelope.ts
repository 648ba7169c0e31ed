import type { Context } from 'hono';
import type { ContentfulStatusCode } from 'hono/utils/http-status';

/** Ends a request as a failure that the client can read. A route throws it wherever it finds the reason. */
export class Refusal extends Error {
  readonly status: ContentfulStatusCode;
  readonly code: string;
  readonly errors: readonly unknown[] | undefined;

  constructor(status: ContentfulStatusCode, code: string, message: string, errors?: readonly unknown[]) {
    super(message);
    this.status = status;
    this.code = code;
    this.errors = errors;
  }
}

/** Pictures go by their path here. An app that runs elsewhere needs their whole address. */
export function succeed(c: Context, data?: unknown) {
  const origin = new URL(c.req.url).origin;
  const body = JSON.stringify({ success: true, data }).replaceAll('"/demo/media/', `"${origin}/demo/media/`);
  return c.body(body, 200, { 'Content-Type': 'application/json' });
}

export const refuse = (c: Context, { status, code, message, errors }: Refusal) =>
  c.json({ success: false, code, message, requestId: c.get('requestId'), errors }, status);
