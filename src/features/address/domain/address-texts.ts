/*
 * Turns the stored codes and fields of an address into the texts that are shown for it.
 */
import type { CustomerAddressModel } from '#api/customer-addresses-models.ts';

/** In the order in which they are offered. */
export const addressLabels = { HOME: '家', COMPANY: '公司', OTHER: '其他' } as const;
export type AddressLabel = keyof typeof addressLabels;

/**
 * Any text other than the two codes named here, an unknown one included, reads as 家.
 */
export const addressLabelText = (label: string) =>
  label === 'COMPANY' || label === 'OTHER' ? addressLabels[label] : addressLabels.HOME;

export const contactGenders = { MALE: '先生', FEMALE: '女士' } as const;
export type ContactGender = keyof typeof contactGenders;

/**
 * A blank part is dropped together with its dash: a doorplate of spaces leaves just the map
 * address.
 */
export const addressTitle = ({ mapAddress, doorplate }: CustomerAddressModel) =>
  [mapAddress.trim(), doorplate.trim()].filter(Boolean).join('-');

/** 林晓棠  女士  138****0001 */
export function addressContact({ contactName, contactGender, contactPhoneMasked }: CustomerAddressModel) {
  // The wider type admits codes outside the table. They give undefined, which the filter below
  // drops.
  const gender = (contactGenders as Readonly<Record<string, string>>)[contactGender];
  return [contactName.trim(), gender, contactPhoneMasked.trim()].filter(Boolean).join('  ');
}
