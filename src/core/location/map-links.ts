import type { MapApp } from '#platform/host/index.ts';
import type { GeoPoint } from './geo-point.ts';

/** What a map app is asked to show: a place, or the way there by car. */
export interface MapRequest {
  readonly kind: 'marker' | 'directions';
  readonly point: GeoPoint;
  readonly name: string;
}

/** How this app introduces itself to the others. */
const source = 'cn.kestrafe.customer';

type LinkParts = readonly [start: string, query: Readonly<Record<string, string | number>>];

const links: Record<MapApp, Record<MapRequest['kind'], (point: GeoPoint, name: string) => LinkParts>> = {
  amap: {
    marker: ({ latitude, longitude }, name) => [
      'androidamap://viewMap',
      { sourceApplication: source, poiname: name, lat: latitude, lon: longitude, dev: 0 },
    ],
    directions: ({ latitude, longitude }, name) => [
      'androidamap://route/plan/',
      { sourceApplication: source, dlat: latitude, dlon: longitude, dname: name, t: 0 },
    ],
  },
  baidu: {
    marker: ({ latitude, longitude }, name) => [
      'baidumap://map/marker',
      {
        location: `${latitude},${longitude}`,
        title: name,
        traffic: 'on',
        src: source,
        coord_type: 'gcj02',
      },
    ],
    directions: ({ latitude, longitude }, name) => [
      'baidumap://map/direction',
      {
        destination: `latlng:${latitude},${longitude}|name:${name}`,
        coord_type: 'gcj02',
        src: source,
        mode: 'driving',
      },
    ],
  },
  tencent: {
    marker: ({ latitude, longitude }, name) => [
      'qqmap://map/marker',
      { marker: `coord:${latitude},${longitude}${name && `;title:${name}`}` },
    ],
    directions: ({ latitude, longitude }, name) => [
      'qqmap://map/routeplan',
      { to: name, tocoord: `${latitude},${longitude}`, type: 'drive' },
    ],
  },
};

export function mapLink(app: MapApp, { kind, point, name }: MapRequest): string {
  const [start, query] = links[app][kind](point, name);
  // Some of them read a plus sign as one, not as a space, so this is no job for URLSearchParams.
  const pairs = Object.entries(query)
    .filter(([, value]) => value !== '')
    .map(([key, value]) => `${key}=${encodeURIComponent(value)}`);
  return `${start}?${pairs.join('&')}`;
}
