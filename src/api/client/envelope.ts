import { isJsonObject, type JsonObject, parseJson } from '#api/json/index.ts';
import { ApiError, ApiException, ApiResponseException, DataFormatException } from './errors.ts';

/** The data of a successful answer; a refusal fails with what the backend said. */
export function decodeApiData(statusCode: number, body: string): unknown {
  const payload = payloadOf(body);
  if (statusCode >= 200 && statusCode < 300 && payload.success === true) return payload.data;
  throw new ApiException(
    statusCode,
    parseApiValue(() => ApiError.fromJson(payload)),
  );
}

export function decodeApiError(body: string) {
  return parseApiValue(() => ApiError.fromJson(payloadOf(body)));
}

/** Runs a reader; what it can't read counts as an unusable answer. */
function parseApiValue<T>(reader: () => T): T {
  try {
    return reader();
  } catch (error) {
    if (error instanceof DataFormatException) throw new ApiResponseException(undefined, { cause: error });
    throw error;
  }
}

export function parseApiModel<T>(data: unknown, fromJson: (json: JsonObject) => T): T {
  if (!isJsonObject(data)) throw new ApiResponseException();
  return parseApiValue(() => fromJson(data));
}

function payloadOf(body: string): JsonObject {
  const payload = parseApiValue(() => parseJson(body));
  if (!isJsonObject(payload)) throw new ApiResponseException();
  return payload;
}
