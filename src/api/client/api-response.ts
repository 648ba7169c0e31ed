import {
  decodeApiData,
  decodeApiError,
  decodeApiObjectData,
  decodeNullableApiObjectData,
} from './envelope.ts';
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
    } catch (error) {
      throw new ApiResponseException(undefined, { cause: error });
    }
  }

  /** The answer's object. With `allowEmpty`, no content and no data read as an empty one. */
  decodeData(allowEmpty = false) {
    return decodeApiObjectData(this.statusCode, this.body, allowEmpty);
  }

  decodeNullableData() {
    return decodeNullableApiObjectData(this.statusCode, this.body);
  }

  decodeError() {
    return decodeApiError(this.body);
  }

  /** For an answer whose data nobody reads. */
  ensureSuccess() {
    decodeApiData(this.statusCode, this.body);
  }
}
