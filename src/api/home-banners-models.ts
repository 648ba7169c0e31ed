import { knownText, type ModelOf, optional, record, text } from './json/index.ts';

export const HomeBannerModel = record({
  id: text,
  title: text,
  subtitle: optional(text),
  imageUrl: text,
  /** What a tap does. `SERVICE_ITEM` opens the booking of the service that `actionValue` names. */
  actionType: knownText({ NONE: 'NONE', SERVICE_ITEM: 'SERVICE_ITEM' }, 'NONE'),
  actionValue: optional(text),
});
export type HomeBannerModel = ModelOf<typeof HomeBannerModel>;
