import { boolean, type ModelOf, optional, record, text, withDefault } from './json/index.ts';

export const SocialAccountBinding = record({ bound: boolean, enabled: boolean });
export type SocialAccountBinding = ModelOf<typeof SocialAccountBinding>;

export const AccountBindings = record({
  phone: optional(text),
  email: optional(text),
  emailEnabled: withDefault(boolean, false),
  wechat: SocialAccountBinding,
  apple: SocialAccountBinding,
});
export type AccountBindings = ModelOf<typeof AccountBindings>;

/** The accounts of others that can be bound, in the order in which they are shown. */
export const accountBindingProviders = {
  wechat: { wireValue: 'WECHAT', label: '微信' },
  apple: { wireValue: 'APPLE', label: 'Apple ID' },
} as const;
export type AccountBindingProvider = keyof typeof accountBindingProviders;
