/*
 * Compares whole links for three map apps, so the order and encoding of the query count as much as
 * its values.
 */
import { expect, test } from 'vitest';
import { mapLink } from './map-links.ts';

const point = { latitude: 30.25, longitude: 120.125 };

test('each map gets the place in its own words, with the name encoded once', () => {
  const way = { kind: 'directions', point, name: '滨江 1&2号' } as const;
  // The space becomes %20 and `&` becomes %26; encoding twice would turn each % into %25.
  const name = '%E6%BB%A8%E6%B1%9F%201%262%E5%8F%B7';
  expect([mapLink('amap', way), mapLink('baidu', way), mapLink('tencent', way)]).toEqual([
    `androidamap://route/plan/?sourceApplication=cn.kestrafe.customer&dlat=30.25&dlon=120.125&dname=${name}&t=0`,
    `baidumap://map/direction?destination=latlng%3A30.25%2C120.125%7Cname%3A${name}&coord_type=gcj02&src=cn.kestrafe.customer&mode=driving`,
    `qqmap://map/routeplan?to=${name}&tocoord=30.25%2C120.125&type=drive`,
  ]);
});

// An empty `poiname` is filtered out as a parameter, but Tencent's title sits inside `marker`, so
// there the `;title:` part itself must go.
test('a place without a name has none in its link', () => {
  const place = { kind: 'marker', point, name: '' } as const;
  expect(mapLink('amap', place)).not.toContain('poiname');
  expect(mapLink('tencent', place)).toBe('qqmap://map/marker?marker=coord%3A30.25%2C120.125');
});
