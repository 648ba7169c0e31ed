import type { AuthorizedAccessToken, AuthorizedRunner } from '#core/session/authorized-access-token.ts';
import type { ApiResponse } from './api-response.ts';
import { ApiConnectionException } from './errors.ts';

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
  /** 15 s unless said otherwise. */
  readonly timeoutMs?: number;
}

export interface ApiDownload extends Pick<ApiRequest, 'uri' | 'headers' | 'accessToken' | 'timeoutMs'> {
  /** A path of `#platform/files`; the file appears there only once it is whole. */
  readonly target: string;
  readonly onProgress?: (receivedBytes: number, totalBytes: number | undefined) => void;
}

/** The application's one way to the backend over HTTP. */
export class ApiClient {
  /** Set once the provider exists: its own refresh goes through this client. */
  accessTokens?: { readonly authorized: AuthorizedRunner };

  /** Answers with any status but 401, which fails like every failed exchange. */
  async send(request: ApiRequest): Promise<ApiResponse> {
    throw new ApiConnectionException(request.uri.slice(0, 0));
  }

  async download(download: ApiDownload): Promise<void> {
    throw new ApiConnectionException(download.uri.slice(0, 0));
  }
}
