import type { CustomerSession } from './customer-session.ts';

export type SocialLoginProvider = 'wechat' | 'apple';

/** What a sign-in with WeChat leads to. */
export type SocialLoginOutcome = SocialLoginAuthenticated | SocialLoginPhoneBindingRequired;

export interface SocialLoginAuthenticated {
  readonly kind: 'authenticated';
  readonly session: CustomerSession;
}

/** The account has no phone number yet. The ticket lets it bind one, or go on without. */
export interface SocialLoginPhoneBindingRequired {
  readonly kind: 'phoneBindingRequired';
  readonly provider: SocialLoginProvider;
  readonly bindingTicket: string;
}
