import { ReadableError } from '#core/errors/readable-error.ts';
import type { Effect } from '#runtime/providers/index.ts';

/** What the backend says about a refusal. */
export interface ApiError {
  readonly code: string;
  /** Written for people, shown unchanged. */
  readonly message: string;
  readonly requestId: string;
}

export const ApiError = {
  fromJson(json: unknown): ApiError {
    const { code, message, requestId, errors } = Object(json) as Record<string, unknown>;
    const id = requestId ?? '';
    if (
      typeof code !== 'string' ||
      typeof message !== 'string' ||
      typeof id !== 'string' ||
      !Array.isArray(errors ?? [])
    ) {
      throw new DataFormatException('Invalid API error response');
    }
    return { code, message, requestId: id };
  },
};

/** The backend answered, and said no. */
export class ApiException extends ReadableError {
  override readonly name: string = 'ApiException';
  readonly statusCode: number;
  readonly error: ApiError;

  constructor(statusCode: number, error: ApiError) {
    super(error.message);
    this.statusCode = statusCode;
    this.error = error;
  }

  /** A conflict may be one with an earlier try, of which only the answer was lost. */
  get effect(): Effect {
    if (this.statusCode === 408 || this.statusCode >= 500) return 'unknown';
    if (this.statusCode === 401 || this.statusCode === 429) return 'none';
    return this.statusCode === 409 ? 'earlier' : 'refused';
  }

  /** Whether a fresh access token can help. */
  get isAccessTokenRejected() {
    return this.statusCode === 401 && ['ACCESS_TOKEN_INVALID', 'UNAUTHORIZED'].includes(this.error.code);
  }
}

/** The sign-in that an operation began with is over. The app says so, not the backend. */
export abstract class SessionOverException extends ApiException {
  readonly #effect: Effect;

  constructor(statusCode: number, code: string, message: string, effect: Effect) {
    super(statusCode, { code, message, requestId: 'local_session' });
    this.#effect = effect;
  }

  /** `unknown` where the backend had answered by then: nobody gets that answer any more. */
  override get effect() {
    return this.#effect;
  }
}

/** Nobody is signed in any more. */
export class SessionExpiredException extends SessionOverException {
  override readonly name = 'SessionExpiredException';

  constructor(effect: Effect = 'none') {
    super(401, 'SESSION_INVALID', '登录状态已失效，请重新登录', effect);
  }
}

/** Another sign-in took the place of the one that the operation began with. */
export class SessionChangedException extends SessionOverException {
  override readonly name = 'SessionChangedException';

  constructor(effect: Effect = 'none') {
    super(409, 'SESSION_CHANGED', '登录状态已更新，请重试当前操作', effect);
  }
}

interface ConnectionFailureOptions extends ErrorOptions {
  /** `none` if the request surely never left. */
  readonly effect?: Effect;
}

/** No answer came, or none that can be used. */
export class ApiConnectionException extends ReadableError {
  override readonly name: string = 'ApiConnectionException';
  readonly effect: Effect;

  constructor(message = '网络连接失败，请检查网络后重试', options: ConnectionFailureOptions = {}) {
    super(message, options);
    this.effect = options.effect ?? 'unknown';
  }
}

/** An answer came, but it can't be used. */
export class ApiResponseException extends ApiConnectionException {
  override readonly name = 'ApiResponseException';

  constructor(message = '服务响应异常，请稍后重试', options?: ConnectionFailureOptions) {
    super(message, options);
  }
}

export const maxVideoUploadBytes = 350 * 1024 * 1024;

export class VideoUploadTooLargeException extends ApiConnectionException {
  override readonly name = 'VideoUploadTooLargeException';

  constructor() {
    super('视频不能超过 350 MB', { effect: 'none' });
  }
}

export class OperationTimeoutException extends ReadableError {
  override readonly name = 'OperationTimeoutException';
  readonly effect: Effect = 'unknown';
  readonly timeoutMs: number;

  constructor(timeoutMs: number, message?: string) {
    super(message);
    this.timeoutMs = timeoutMs;
  }
}

/** Text or JSON that doesn't read as expected. Never shown: the envelope readers translate it. */
export class DataFormatException extends Error {
  override readonly name = 'DataFormatException';
}

const expiredSessionCodes = [
  'ACCESS_TOKEN_INVALID',
  'REFRESH_TOKEN_INVALID',
  'SESSION_INVALID',
  'UNAUTHORIZED',
];

/** Whether only a new sign-in helps. */
export function isSessionExpired(error: unknown) {
  return (
    error instanceof ApiException &&
    error.statusCode === 401 &&
    expiredSessionCodes.includes(error.error.code)
  );
}

/** Whether the backend can't be reached, or is overloaded. What it refuses is an answer. */
export const isOutOfReach = (error: unknown) =>
  error instanceof ApiException
    ? error.statusCode === 429 || error.statusCode >= 500
    : error instanceof ApiConnectionException;

/** Whether no answer came at all, not even one that can't be used. */
export const isUnanswered = (error: unknown): error is ApiConnectionException =>
  error instanceof ApiConnectionException && !(error instanceof ApiResponseException);

/** Returns nothing for what isn't there, which needs no removing either: `remove(id).catch(unlessGone)`. */
export function unlessGone(error: unknown): undefined {
  if (!(error instanceof ApiException && error.statusCode === 404)) throw error;
}
