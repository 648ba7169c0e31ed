import { type ClientDeviceGroup, readClientDeviceGroup } from '#core/config/client-device-group.ts';
import { type InstalledAppVersion, readInstalledAppVersion } from '#core/config/installed-app-version.ts';
import type { AuthorizedAccessToken, AuthorizedRunner } from '#core/session/authorized-access-token.ts';
import { type Files, type FileWriter, files } from '#platform/files/index.ts';
import { ApiResponse } from './api-response.ts';
import { ApiException } from './errors.ts';
import { Exchange } from './exchange.ts';

export interface ApiRequest {
  readonly method: 'GET' | 'POST' | 'PUT' | 'PATCH' | 'DELETE';
  /** Absolute, query included. */
  readonly uri: string;
  readonly headers?: Readonly<Record<string, string>>;
  /** Text, or a form from `multipartForm`, which brings its own content type. */
  readonly body?: string | Blob;
  /**
   * Makes the request a signed-in one: it goes out with the current token, whichever this is. Hand on the
   * object that `authorized` gave; a text stands for a call of its own.
   */
  readonly accessToken?: AuthorizedAccessToken | string;
  /** False sends the access token as it is, and a rejected one simply fails. */
  readonly authenticate?: boolean;
  /** For the whole exchange; 15 s unless said otherwise. */
  readonly timeoutMs?: number;
  /** Ends the exchange as its time limit does. */
  readonly signal?: AbortSignal;
}

export interface ApiDownload extends Pick<ApiRequest, 'uri' | 'headers' | 'accessToken' | 'timeoutMs'> {
  /** A path of `#platform/files`; the file appears there only once it is whole. */
  readonly target: string;
  readonly onProgress?: DownloadProgress;
}

type DownloadProgress = (receivedBytes: number, totalBytes: number | undefined) => void;

/** What the client takes from elsewhere. */
interface ApiClientParts {
  readonly readVersion: () => Promise<InstalledAppVersion | undefined>;
  readonly readDeviceGroup: () => Promise<ClientDeviceGroup | undefined>;
  readonly files: Files;
}

const appParts: ApiClientParts = {
  readVersion: readInstalledAppVersion,
  readDeviceGroup: readClientDeviceGroup,
  files,
};

const usualTimeoutMs = 15_000;

/** The app's one way to the backend over HTTP. */
export class ApiClient {
  /** Set once the provider exists: its own refresh goes through this client. */
  accessTokens?: { readonly authorized: AuthorizedRunner };

  readonly #parts: ApiClientParts;

  constructor(parts: Partial<ApiClientParts> = {}) {
    this.#parts = { ...appParts, ...parts };
  }

  /** Answers with any status but 401. That one fails here, where a signed-in call can still be repeated. */
  send(request: ApiRequest): Promise<ApiResponse> {
    return this.#exchange(request, wholeAnswer);
  }

  /** May take long; only a pause longer than the timeout ends it. */
  async download({ target, onProgress, ...request }: ApiDownload): Promise<void> {
    const { files } = this.#parts;
    const partial = files.temporary('partial');
    try {
      await this.#exchange({ ...request, method: 'GET' }, async (response, exchange) => {
        if (response.ok) return save(response, exchange, await files.writer(partial), onProgress);
        throw await refusalOf(response, exchange);
      });
      await files.move(partial, target);
    } finally {
      await files.remove(partial);
    }
  }

  #exchange<T>(
    request: ApiRequest,
    read: (response: Response, exchange: Exchange) => Promise<T>,
  ): Promise<T> {
    return this.#withToken(request, async (token) => {
      const headers = await this.#headers(request.headers, token);
      const exchange = new Exchange(request.timeoutMs ?? usualTimeoutMs, request.signal);
      try {
        const response = await exchange.fetch(request.uri, {
          method: request.method,
          headers,
          body: request.body,
        });
        if (response.status === 401) throw await refusalOf(response, exchange);
        return await read(response, exchange);
      } finally {
        exchange.end();
      }
    });
  }

  #withToken<T>(request: ApiRequest, attempt: (token: string | undefined) => Promise<T>): Promise<T> {
    const { accessToken, authenticate = true } = request;
    const isPartOfCall = typeof accessToken === 'object';
    const authorized = isPartOfCall ? accessToken.authorized : this.accessTokens?.authorized;
    if (accessToken !== undefined && authenticate && authorized) {
      return authorized((current) => attempt(current.value));
    }
    return attempt(isPartOfCall ? accessToken.value : accessToken);
  }

  /** What the backend learns about this installation is for the client to say, not for its callers. */
  async #headers(given: ApiRequest['headers'], token: string | undefined) {
    const headers = new Headers(given);
    if (token !== undefined) headers.set('Authorization', `Bearer ${token}`);
    headers.set('X-App-Platform', 'ANDROID');
    headers.delete('X-App-Device-Group');
    const version = await this.#parts.readVersion();
    if (version) {
      headers.set('X-App-Version', version.versionName);
      headers.set('X-App-Build-Number', String(version.buildNumber));
      headers.set('X-App-Device-Group', (await this.#parts.readDeviceGroup()) ?? 'unknown');
    }
    return headers;
  }
}

async function wholeAnswer(response: Response, exchange: Exchange) {
  const bytes = await exchange.wait(response.arrayBuffer());
  return new ApiResponse(response.status, new Uint8Array(bytes), Object.fromEntries(response.headers));
}

async function refusalOf(response: Response, exchange: Exchange) {
  return new ApiException(response.status, (await wholeAnswer(response, exchange)).decodeError());
}

async function save(
  response: Response,
  exchange: Exchange,
  writer: FileWriter,
  onProgress: DownloadProgress | undefined,
) {
  const total = Number(response.headers.get('content-length')) || undefined;
  const reader = (response.body ?? new Blob().stream()).getReader();
  let received = 0;
  try {
    for (;;) {
      exchange.restartTimeout();
      const { done, value } = await exchange.wait(reader.read());
      if (done) break;
      await writer.write(value);
      received += value.length;
      onProgress?.(received, total);
    }
  } catch (error) {
    await writer.abort();
    throw error;
  }
  await writer.close();
}
