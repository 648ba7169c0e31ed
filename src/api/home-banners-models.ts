import { type ModelOf, mapped, optional, record, text } from './json/index.ts';

/** What a tap on a banner does. `SERVICE_ITEM` opens the booking of the service that `actionValue` names. */
export type HomeBannerActionType = 'NONE' | 'SERVICE_ITEM';

export const HomeBannerModel = record({
  id: text,
  title: text,
  subtitle: optional(text),
  imageUrl: text,
  actionType: mapped(text, (type): HomeBannerActionType => (type === 'SERVICE_ITEM' ? type : 'NONE')),
  actionValue: optional(text),
});
export type HomeBannerModel = ModelOf<typeof HomeBannerModel>;
