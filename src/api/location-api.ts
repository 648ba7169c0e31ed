import type { GeoPoint } from '#core/location/geo-point.ts';
import { type AccessToken, Endpoint, path } from './endpoint.ts';
import { AddressLookupModel, NearbyPlacesModel, ResolvedLocationModel } from './location-models.ts';

/** Without coordinates the backend chooses the centre. */
interface PlaceSearch extends Partial<GeoPoint> {
  readonly keyword: string;
  readonly city?: string;
}

/** The backend knows the map. */
export class LocationApi extends Endpoint {
  protected override readonly timeoutMs = 16_000;
  protected override readonly failureTexts = {
    timeout: '位置查询超时，请重试',
    format: '位置服务响应异常',
  };

  search(accessToken: AccessToken, body: PlaceSearch) {
    return this.call('POST', path`/customer/location/search`, NearbyPlacesModel, { accessToken, body });
  }

  nearby(accessToken: AccessToken, body: GeoPoint) {
    return this.call('POST', path`/customer/location/nearby`, NearbyPlacesModel, { accessToken, body });
  }

  /** What is at a point, and around it. */
  reverse(accessToken: AccessToken, body: GeoPoint) {
    return this.call('POST', path`/customer/location/reverse`, AddressLookupModel, { accessToken, body });
  }

  /** Where a device's own coordinates lie on the map. */
  resolve(accessToken: AccessToken, device: GeoPoint, requestAddress: boolean) {
    return this.call('POST', path`/customer/location/resolve`, ResolvedLocationModel, {
      accessToken,
      body: { ...device, coordinateSystem: 'WGS84', requestAddress },
    });
  }
}
