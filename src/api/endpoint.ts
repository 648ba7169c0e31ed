import type { ApiClient, ApiDownload, ApiRequest } from './client/api-client.ts';
import type { ApiResponse } from './client/api-response.ts';
import { decodeApiData } from './client/envelope.ts';
import {
  ApiConnectionException,
  ApiResponseException,
  DataFormatException,
  OperationTimeoutException,
} from './client/errors.ts';
import { multipartForm, type UploadFilePart } from './client/multipart-form.ts';
import { anyValue, dropped, type JsonReader, jsonObject } from './json/index.ts';

/** What a caller gets for a call that failed. */
export interface CallFailure {
  readonly error: unknown;
  readonly texts: FailureTexts;
  readonly method: ApiRequest['method'];
  readonly path: Path;
}

/** What `authorized` hands out, or a token's text. */
export type AccessToken = NonNullable<ApiRequest['accessToken']>;

export type DownloadProgress = NonNullable<ApiDownload['onProgress']>;

/** For classes whose operations answer quickly or not at all. The others get the client's usual time. */
export const shortTimeoutMs = 12_000;

/** For pictures, voices and papers on an ordinary network. Forms get it unless they say otherwise. */
export const mediaTimeoutMs = 90_000;
/** For what is written to the platform or to a customer, with a few pictures. */
export const letterTimeoutMs = 60_000;
/** For videos that go up in one piece. */
export const videoTimeoutMs = 900_000;

interface FailureTexts {
  /** No answer came in time. */
  readonly timeout: string;
  /** The request can't be made from what it was given, such as an id that fits no address. */
  readonly format: string;
  /** The answer's data doesn't read. */
  readonly answer: string;
}

const standardTexts: FailureTexts = {
  timeout: '请求超时，请稍后重试',
  format: '服务响应异常，请稍后重试',
  answer: '服务响应异常，请稍后重试',
};

/** Everything about a request that not every request has. Values that are `undefined` aren't sent. */
export interface RequestOptions {
  /** Absent for public operations. */
  readonly accessToken?: AccessToken;
  /** False sends the token as it is: no refresh, no second try. */
  readonly authenticate?: boolean;
  readonly query?: Readonly<Record<string, string | number | boolean | undefined>>;
  /** Sent as JSON. */
  readonly body?: object;
  /** Sent as a multipart form, instead of a body. */
  readonly form?: {
    readonly fields?: Readonly<Record<string, string | undefined>>;
    readonly files: readonly UploadFilePart[];
  };
  readonly headers?: Readonly<Record<string, string>>;
  readonly timeoutMs?: number;
  readonly signal?: AbortSignal | undefined;
  readonly failureTexts?: Partial<FailureTexts>;
  /** An answer without any content counts as a success without data. */
  readonly mayBeEmpty?: boolean;
}

/** Which part of a long list is wanted, counted from page 1. */
export type PageRequest = { readonly page: number; readonly pageSize: number };

/** For a command: its answer must hold an object, but nobody reads it. */
export const nothing = dropped(jsonObject);
/** For a command of which only the success counts. */
export const anything = dropped(anyValue);

/** An address below the API base. It is put together when the request is. */
export type Path = () => string;

/** Each id fills one segment of the address, whatever it holds: it may come from a push message or a chat. */
export function path(parts: TemplateStringsArray, ...ids: readonly string[]): Path {
  return () => String.raw({ raw: parts }, ...ids.map(segment));
}

function segment(id: string) {
  // Dots would lead to another address, and no encoding changes that; half a character has no encoding at all.
  if (/^\.{0,2}$|\p{Surrogate}/u.test(id)) {
    throw new DataFormatException(`Not a segment of an address: ${JSON.stringify(id)}`);
  }
  return encodeURIComponent(id);
}

/**
 * The base of all endpoint classes. A class is the list of one area's operations; each says what it sends and
 * which reader turns the `data` of the answer into its result:
 *
 * ```ts
 * export class CustomerAddressesApi extends Endpoint {
 *   protected override readonly timeoutMs = shortTimeoutMs;
 *
 *   list(accessToken: AccessToken) {
 *     return this.call('GET', path`/customer/addresses`, itemsOf(CustomerAddressModel), { accessToken });
 *   }
 *
 *   remove(accessToken: AccessToken, addressId: string) {
 *     return this.call('DELETE', path`/customer/addresses/${addressId}`, nothing, { accessToken });
 *   }
 * }
 * ```
 *
 * What the backend refuses arrives as an `ApiException`, everything else as an `ApiConnectionException`.
 * A new class gets an entry in `endpoints.ts`, by which features call it, and a place in `testing/account-calls.ts` or
 * `testing/order-calls.ts`: the tests call all of them.
 */
export abstract class Endpoint {
  protected readonly client: ApiClient;
  /** Without a slash at the end. */
  protected readonly apiBase: string;
  protected readonly timeoutMs?: number;
  /** What differs from the standard texts. */
  protected readonly failureTexts: Partial<FailureTexts> = {};

  constructor(client: ApiClient, apiBase: string) {
    this.client = client;
    this.apiBase = apiBase.replace(/\/$/, '');
  }

  protected call<Result>(
    method: ApiRequest['method'],
    path: Path,
    result: JsonReader<Result, unknown>,
    options: RequestOptions = {},
  ): Promise<Result> {
    return this.#guarded(method, path, options, async () => {
      const response = await this.#exchange(method, path, 'application/json', options);
      const data = options.mayBeEmpty && isEmptySuccess(response) ? undefined : dataOf(response);
      return this.#read(result, data, options);
    });
  }

  /** The answer as it comes, for small pictures. */
  protected callForBytes(path: Path, accept: string, options: RequestOptions): Promise<Uint8Array> {
    return this.#guarded('GET', path, options, async () => {
      const response = await this.#exchange('GET', path, accept, options);
      if (!isSuccess(response)) dataOf(response);
      return response.bodyBytes;
    });
  }

  /** Brings the answer into a file, which appears only once it is whole. */
  protected callForFile(
    path: Path,
    target: string,
    onProgress: DownloadProgress | undefined,
    options: RequestOptions,
  ): Promise<void> {
    return this.#guarded('GET', path, options, () =>
      this.client.download({
        uri: this.address(path, options.query),
        headers: { Accept: '*/*' },
        accessToken: options.accessToken,
        timeoutMs: options.timeoutMs ?? this.timeoutMs,
        target,
        onProgress,
      }),
    );
  }

  protected address(path: Path, query: RequestOptions['query'] = {}) {
    const parameters = new URLSearchParams();
    for (const [name, value] of Object.entries(query)) {
      if (value !== undefined) parameters.set(name, String(value));
    }
    return `${this.apiBase}${path()}?${parameters}`.replace(/\?$/, '');
  }

  /** What the caller gets to know of a failure. */
  protected translate({ error, texts }: CallFailure): unknown {
    if (error instanceof OperationTimeoutException) {
      return new ApiConnectionException(texts.timeout, { cause: error });
    }
    if (error instanceof DataFormatException) {
      return new ApiResponseException(texts.format, { cause: error, effect: 'none' });
    }
    return error;
  }

  async #guarded<Result>(
    method: ApiRequest['method'],
    path: Path,
    options: RequestOptions,
    run: () => Promise<Result>,
  ): Promise<Result> {
    try {
      return await run();
    } catch (error) {
      throw this.translate({ error, texts: this.#textsOf(options), method, path });
    }
  }

  #read<Result>(reader: JsonReader<Result, unknown>, data: unknown, options: RequestOptions) {
    try {
      return reader.fromJson(data);
    } catch (error) {
      if (!(error instanceof DataFormatException)) throw error;
      throw new ApiResponseException(this.#textsOf(options).answer, { cause: error });
    }
  }

  #textsOf(options: RequestOptions): FailureTexts {
    return { ...standardTexts, ...this.failureTexts, ...options.failureTexts };
  }

  #exchange(method: ApiRequest['method'], path: Path, accept: string, options: RequestOptions) {
    const { body, form, accessToken, authenticate } = options;
    return this.client.send({
      method,
      uri: this.address(path, options.query),
      headers: { Accept: accept, ...(body && { 'Content-Type': 'application/json' }), ...options.headers },
      body: form ? multipartForm(withoutAbsent(form.fields), form.files) : body && JSON.stringify(body),
      accessToken,
      authenticate,
      timeoutMs: options.timeoutMs ?? (form ? mediaTimeoutMs : this.timeoutMs),
      signal: options.signal,
    });
  }
}

const isSuccess = ({ statusCode }: ApiResponse) => statusCode >= 200 && statusCode < 300;
const isEmptySuccess = (response: ApiResponse) => isSuccess(response) && response.body.trim() === '';
const dataOf = ({ statusCode, body }: ApiResponse) => decodeApiData(statusCode, body);

function withoutAbsent(fields: Readonly<Record<string, string | undefined>> = {}) {
  return Object.fromEntries(
    Object.entries(fields).filter((entry): entry is [string, string] => entry[1] !== undefined),
  );
}
