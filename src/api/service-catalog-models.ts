import { integer, type ModelOf, optional, pageOf, record, text } from './json/index.ts';

/** A service that can be booked. Prices are in cents, for one unit of the given length. */
export const ServiceItemModel = record({
  id: text,
  name: text,
  subtitle: optional(text),
  description: optional(text),
  durationMinutes: integer,
  priceCents: integer,
  coverImageUrl: optional(text),
});
export type ServiceItemModel = ModelOf<typeof ServiceItemModel>;

export const ServiceItemPageModel = pageOf(ServiceItemModel, record({ total: integer }));
export type ServiceItemPageModel = ModelOf<typeof ServiceItemPageModel>;
