import type { ApiClient, ApiRequest } from '../client/api-client.ts';
import type { ApiResponse } from '../client/api-response.ts';
import {
  ApiConnectionException,
  ApiException,
  ApiResponseException,
  isUnanswered,
  OperationTimeoutException,
  unlessGone,
} from '../client/errors.ts';
import { multipartForm, type UploadFilePart } from '../client/multipart-form.ts';
import { type AccessToken, type Path, path } from '../endpoint.ts';
import type { JsonObject } from '../json/index.ts';
import { requireReadable } from './read-video.ts';
import type { VideoPart } from './video-parts.ts';

const requestTimeoutMs = 45_000;
const partTimeoutMs = 120_000;
const completionTimeoutMs = 600_000;
const partRetryDelaysMs = [1000, 2000];

type FormFields = Readonly<Record<string, string>>;

/** The uploads that one area of the backend takes, and the requests that it answers about them. */
export class UploadCollection {
  readonly #client: Pick<ApiClient, 'send'>;
  readonly #url: string;
  readonly #accessToken: AccessToken;

  constructor(client: Pick<ApiClient, 'send'>, url: string, accessToken: AccessToken) {
    this.#client = client;
    this.#url = url;
    this.#accessToken = accessToken;
  }

  /** An upload that was begun for the same message before. */
  findBegun(video: object) {
    return this.#json('POST', path`/deferred`, video).catch(unlessGone);
  }

  open(video: object) {
    return this.#json('POST', path``, video);
  }

  read(uploadId: string) {
    return this.#json('GET', path`/${uploadId}`);
  }

  async sendPart(uploadId: string, { number, content, checksum }: VideoPart) {
    const file = { field: 'file', content, fileName: `part-${number}.bin` };
    const target = path`/${uploadId}/parts/${String(number)}`;
    const send = async () => {
      // When the file has changed, sending it fails like a lost network does. No other try would help.
      await requireReadable(content);
      return this.#form(target, { fileSha256: checksum }, [file], partTimeoutMs);
    };
    for (const delayMs of partRetryDelaysMs) {
      try {
        return await send();
      } catch (error) {
        if (!isTemporary(error)) throw error;
        await new Promise((resolve) => setTimeout(resolve, delayMs));
      }
    }
    return send();
  }

  complete(uploadId: string, fields: FormFields, files: readonly UploadFilePart[]) {
    return this.#form(path`/${uploadId}/complete`, fields, files, completionTimeoutMs);
  }

  #json(method: ApiRequest['method'], path: Path, body?: object) {
    return this.#request(path, {
      method,
      headers: body && { 'Content-Type': 'application/json' },
      body: body && JSON.stringify(body),
      timeoutMs: requestTimeoutMs,
    });
  }

  #form(path: Path, fields: FormFields, files: readonly UploadFilePart[], timeoutMs: number) {
    return this.#request(path, { method: 'POST', body: multipartForm(fields, files), timeoutMs });
  }

  async #request(path: Path, request: Omit<ApiRequest, 'uri'>): Promise<JsonObject> {
    try {
      const response = await this.#client.send({
        ...request,
        uri: this.#url + path(),
        headers: { Accept: 'application/json', ...request.headers },
        accessToken: this.#accessToken,
      });
      return decode(response);
    } catch (error) {
      if (!(error instanceof OperationTimeoutException)) throw error;
      throw new ApiConnectionException('视频上传超时，请重试以继续上传', { cause: error });
    }
  }
}

/** A gateway on the way answers with a page of its own while the backend is away for a moment. */
function decode(response: ApiResponse) {
  try {
    return response.decodeData();
  } catch (error) {
    const isGatewayPage = error instanceof ApiResponseException && isTemporaryStatus(response.statusCode);
    if (!isGatewayPage) throw error;
    throw new ApiException(response.statusCode, {
      code: 'VIDEO_UPLOAD_TEMPORARILY_UNAVAILABLE',
      message: '视频上传服务暂时不可用，请稍后重试',
      requestId: response.headers['x-request-id'] ?? '',
    });
  }
}

const isTemporaryStatus = (status: number) => [408, 500, 502, 503, 504].includes(status);

function isTemporary(error: unknown) {
  if (error instanceof ApiException) return isTemporaryStatus(error.statusCode);
  return isUnanswered(error);
}
