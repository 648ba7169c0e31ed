import { AuthorizedAccessToken } from '#core/session/authorized-access-token.ts';
import type { ApiClient, ApiRequest } from '../client/api-client.ts';
import { ApiResponse } from '../client/api-response.ts';
import { DataFormatException } from '../client/errors.ts';
import type { Endpoint } from '../endpoint.ts';

export const token = new AuthorizedAccessToken('access-token', signedIn);

/** Runs signed-in calls without a session behind them. */
function signedIn<T>(action: (accessToken: AuthorizedAccessToken) => Promise<T>) {
  return action(token);
}

/** Calls every operation of an endpoint class once. The compiler misses none of them. */
export interface EndpointCalls {
  readonly name: string;
  readonly calls: Readonly<Record<string, (client: ApiClient) => unknown>>;
}

export function callsOf<Api extends Endpoint, More extends unknown[]>(
  api: new (client: ApiClient, apiBase: string, ...more: More) => Api,
  calls: { readonly [Operation in keyof Api]: (api: Api) => unknown },
  ...more: More
): EndpointCalls {
  return {
    name: api.name,
    calls: Object.fromEntries(
      Object.entries<(api: Api) => unknown>(calls).map(([operation, call]) => [
        operation,
        (client: ApiClient) => call(new api(client, 'https://api.test/api/v1/', ...more)),
      ]),
    ),
  };
}

/**
 * What an operation sends, and the least that it accepts as an answer. The answer begins empty; each time that
 * the operation misses something in it, the next call gets that too.
 */
export async function recordRequest(call: (client: ApiClient) => unknown) {
  let data: unknown;
  let sent: ApiRequest | undefined;
  const client = {
    async send(request: ApiRequest) {
      sent = request;
      return new ApiResponse(200, new TextEncoder().encode(JSON.stringify({ success: true, data })), {});
    },
    async download(request: ApiRequest) {
      sent = { ...request, method: 'GET' };
    },
  } as unknown as ApiClient;

  for (;;) {
    try {
      const result = await call(client);
      return sent
        ? [await describeRequest(sent), `answer ${JSON.stringify(data)}`].join('\n')
        : String(result);
    } catch (error) {
      const missing = error instanceof Error && error.cause;
      if (!(missing instanceof DataFormatException)) throw error;
      const completed = complete(data, missing.message.split(': '));
      if (JSON.stringify(completed) === JSON.stringify(data)) throw error;
      data = completed;
    }
  }
}

const samples: Readonly<Record<string, unknown>> = {
  'a text': 'text',
  'a boolean': true,
  'a number': 1.5,
  'an integer': 1,
  true: true,
  'a timestamp': '2027-01-02T03:04:05Z',
  'an object': {},
  'a page': {},
  'a list': [null],
};

/** Puts a value of the expected kind where a failure says that it is missing. */
function complete(data: unknown, [step = '', ...rest]: readonly string[]): unknown {
  if (rest.length === 0) {
    const expected = step.replace(/^Expected (one of ([^,]*).*)?/, '$2');
    return samples[expected] ?? expected;
  }
  if (Array.isArray(data))
    return data.map((item, index) => (String(index) === step ? complete(item, rest) : item));
  return { ...Object(data), [step]: complete(Object(data)[step], rest) };
}

async function describeRequest({
  method,
  uri,
  headers,
  body,
  accessToken,
  authenticate,
  timeoutMs,
}: ApiRequest) {
  const facts = [
    accessToken && (authenticate === false ? 'signed in, never refreshed' : 'signed in'),
    timeoutMs && `${timeoutMs / 1000} s`,
    ...Object.entries(headers ?? {})
      .filter(([name, value]) => name !== 'Content-Type' && value !== 'application/json')
      .map(([name, value]) => `${name}: ${value}`),
  ].filter(Boolean);
  return [
    `${method} ${uri.replace('https://api.test/api/v1', '')}`,
    ...(facts.length > 0 ? [facts.join(', ')] : []),
    ...(body ? [typeof body === 'string' ? `body ${body}` : describeForm(await body.text())] : []),
  ].join('\n');
}

function describeForm(form: string) {
  const parts = form.matchAll(
    /name="([^"]*)"(?:; filename="([^"]*)")?\r\n(?:Content-Type: (.*)\r\n)?\r\n(.*)\r\n/g,
  );
  return `form ${[...parts]
    .map(([, name, file, type, text]) => (file ? `${name} = ${file} (${type})` : `${name} = ${text}`))
    .join(', ')}`;
}
