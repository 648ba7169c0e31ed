import type { AuthorizedRunner } from '#core/session/authorized-access-token.ts';
import type { ApiClient } from './client/api-client.ts';
import { Endpoint, path } from './endpoint.ts';
import type { JsonReader } from './json/index.ts';
import {
  AddressLookupModel,
  type LocationAnswers,
  type LocationBodies,
  type LocationOperation,
  NearbyPlacesModel,
  ResolvedLocationModel,
} from './location-models.ts';

const answers: {
  readonly [Operation in LocationOperation]: JsonReader<LocationAnswers[Operation], unknown>;
} = {
  search: NearbyPlacesModel,
  nearby: NearbyPlacesModel,
  reverse: AddressLookupModel,
  resolve: ResolvedLocationModel,
};

/** The backend knows the map. It finds the token itself: whoever asks where something is has no session at hand. */
export class LocationApi extends Endpoint {
  protected override readonly timeoutMs = 16_000;
  protected override readonly failureTexts = {
    timeout: '位置查询超时，请重试',
    format: '位置服务响应异常',
  };
  private readonly authorized: AuthorizedRunner;

  constructor(client: ApiClient, apiBase: string, authorized: AuthorizedRunner) {
    super(client, apiBase);
    this.authorized = authorized;
  }

  request<Operation extends LocationOperation>(operation: Operation, body: LocationBodies[Operation]) {
    return this.authorized((accessToken) =>
      this.call('POST', path`/customer/location/${operation}`, answers[operation], {
        accessToken,
        body,
      }),
    );
  }
}
