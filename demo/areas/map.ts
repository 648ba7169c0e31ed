import type { WireOf } from '#api/json/index.ts';
import type { AddressLookupModel, NearbyPlace, ResolvedLocationModel } from '#api/location-models.ts';
import type { Area } from '../area.ts';
import { succeed } from '../envelope.ts';
import { metersBetween, type Place, type Point, placeNamed, placesAround } from '../world/places.ts';
import { sessions } from './sessions.ts';

const farAwayMeters = 100_000;
const nearbyMeters = 6000;

/** Knows where things are. */
export const map: Area = {
  name: 'map',
  open({ api, use }) {
    const { accountOf } = use(sessions);
    const answer = <Body>(operation: string, find: (body: Body) => object) =>
      api.post(`/customer/location/${operation}`, async (c) => {
        accountOf(c);
        return succeed(c, find(await c.req.json()));
      });

    answer('search', ({ keyword, city, ...center }: Partial<Point> & { keyword: string; city?: string }) => ({
      places: placesAround({ ...placeNamed('武林广场'), ...center })
        .filter((place) => !city || place.city.startsWith(city.replace(/市$/, '')))
        .filter((place) => `${place.name}${place.formattedAddress}`.includes(keyword.trim()))
        .slice(0, 20) satisfies WireOf<typeof NearbyPlace>[],
    }));
    answer('nearby', (point: Point) => ({ places: around(point) }));
    answer(
      'reverse',
      (point: Point) =>
        ({ ...factsOf(point), places: around(point) }) satisfies WireOf<typeof AddressLookupModel>,
    );
    answer('resolve', (device: Point & { requestAddress: boolean }) => {
      const point = onTheMap(device);
      return {
        coordType: 'GCJ02',
        ...(device.requestAddress && factsOf(point)),
        latitude: point.latitude,
        longitude: point.longitude,
      } satisfies WireOf<typeof ResolvedLocationModel>;
    });
    return {};
  },
};

const around = (point: Point) =>
  placesAround(point)
    .filter(({ distanceMeters }) => distanceMeters <= nearbyMeters)
    .slice(0, 20);

function factsOf(point: Point) {
  const [{ id, kind, distanceMeters, latitude, longitude, name, ...facts }] = placesAround(point) as [
    Place & { readonly distanceMeters: number },
  ];
  return { ...facts, aoiName: name, poiName: name };
}

/** The maps lie half a kilometre beside what a device measures. Who is far from everything stands in the middle. */
function onTheMap({ latitude, longitude }: Point): Point {
  const point = { latitude: latitude - 0.0024, longitude: longitude + 0.0047 };
  const [nearest] = placesAround(point);
  const isFar = !nearest || metersBetween(point, nearest) > farAwayMeters;
  return isFar ? placeNamed('黄龙体育中心') : point;
}
