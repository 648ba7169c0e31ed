/*
 * Answers two public lists, the service items and the home banners, both from data held in memory.
 * The banner route reads a variable that the showBanners action replaces, so a change shows from
 * the next request on.
 */
import type { HomeBannerModel } from '#api/home-banners-models.ts';
import type { WireOf } from '#api/json/index.ts';
import type { ServiceItemPageModel } from '#api/service-catalog-models.ts';
import type { Area } from '../area.ts';
import { succeed } from '../envelope.ts';
import { pageOf } from '../page-of.ts';
import { serviceItems } from '../world/services.ts';

const banners: WireOf<typeof HomeBannerModel>[] = [
  {
    id: 'at-home',
    title: '技师上门，在家放松',
    subtitle: '一小时内可约，服务到晚上十二点',
    imageUrl: '/demo/media/banners/at-home.webp',
    actionType: 'SERVICE_ITEM',
    actionValue: 'full-body',
  },
  {
    id: 'shoulders',
    title: '给肩膀放个假',
    subtitle: '久坐办公，试试肩颈舒缓',
    imageUrl: '/demo/media/banners/shoulders.webp',
    actionType: 'SERVICE_ITEM',
    actionValue: 'shoulder-neck',
  },
  {
    id: 'good-night',
    title: '今晚早点睡',
    subtitle: '助眠放松，做完就躺下',
    imageUrl: '/demo/media/banners/good-night.webp',
    actionType: 'SERVICE_ITEM',
    actionValue: 'sleep',
  },
  {
    id: 'invitation',
    title: '邀请好友，各得一张券',
    imageUrl: '/demo/media/banners/invitation.webp',
    actionType: 'NONE',
  },
];

/** What everybody sees first: the services and the banners above them. */
export const shopWindow = {
  name: 'shopWindow',
  open({ api }) {
    // Lives inside open, so a new opening starts with the full list whatever an earlier
    // showBanners left.
    let shownBanners = banners;
    api.get('/public/service-items', (c) =>
      succeed(c, pageOf(c, serviceItems, (item) => item) satisfies WireOf<typeof ServiceItemPageModel>),
    );
    api.get('/public/home-banners', (c) => succeed(c, { items: shownBanners }));
    return {
      actions: {
        /** So many banners, or none. */
        showBanners: (count: number) => {
          // Cuts from the full list and not from what is shown, so showBanners(4) after
          // showBanners(1) brings the others back. 0 gives an empty list, and a count above the
          // length gives all of them.
          shownBanners = banners.slice(0, count);
        },
      },
    };
  },
} satisfies Area;
