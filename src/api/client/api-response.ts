import { isJsonObject } from '#api/json/index.ts';
import { decodeApiData, decodeApiError } from './envelope.ts';
import { ApiResponseException } from './errors.ts';

/** The backend's whole answer. Its readers fail with what the backend refused, or with an unusable answer. */
export class ApiResponse {
  readonly statusCode: number;
  readonly bodyBytes: Uint8Array;
  /** Names in lower case. */
  readonly headers: Readonly<Record<string, string>>;

  constructor(statusCode: number, bodyBytes: Uint8Array, headers: Readonly<Record<string, string>>) {
    this.statusCode = statusCode;
    this.bodyBytes = bodyBytes;
    this.headers = headers;
  }

  get body() {
    try {
      return new TextDecoder('utf-8', { fatal: true }).decode(this.bodyBytes);
    } catch (cause) {
      throw new ApiResponseException(undefined, { cause });
    }
  }

  /** The data of a successful answer, which must be an object. */
  decodeData() {
    const data = decodeApiData(this.statusCode, this.body);
    if (!isJsonObject(data)) throw new ApiResponseException();
    return data;
  }

  decodeError() {
    return decodeApiError(this.body);
  }
}
