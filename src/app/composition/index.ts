/*
 * Joins the bindings of the areas into the one list from which the app's providers are set up. The
 * configuration goes in; from it comes one network, which is handed to the areas that talk to the
 * backend, while the others are plain constants spread into the list. What needs nothing but the
 * configuration, such as the base address or the legal links, is bound here directly. Steps for
 * signing out are gathered from several areas under a single provider.
 */
import { type AppConfig, apiBaseUrlProvider } from '#core/config/app-config.ts';
import { alipaySitesProvider } from '#core/payments/alipay-navigation-policy.ts';
import { signOutStepsProvider } from '#core/session/sign-out.ts';
import {
  LegalDocumentLinks,
  legalDocumentLinksProvider,
} from '#features/legal/domain/legal-document-links.ts';
import { files } from '#platform/files/index.ts';
import { type Binding, fill, override } from '#runtime/providers/index.ts';
import { forgetRecentEmoji } from '#shared/ui/chat/recent-emoji.ts';
import { forgetKeptImages } from '#shared/ui/images/kept-images.ts';
import { contentBindings } from './content-bindings.ts';
import { conversationBindings } from './conversation-bindings.ts';
import { deviceBindings } from './device-bindings.ts';
import { homeBindings } from './home-bindings.ts';
import { journalBindings } from './journal-bindings.ts';
import { messageSoundBindings } from './message-sound-bindings.ts';
import { createNetwork, networkBindings } from './network-bindings.ts';
import { onboardingBindings } from './onboarding-bindings.ts';
import { orderBindings } from './order-bindings.ts';
import { pushBindings } from './push-bindings.ts';
import { shopWindowBindings } from './shop-window-bindings.ts';
import { signInBindings } from './sign-in-bindings.ts';
import { supportBindings } from './support-bindings.ts';
import { workbenchBindings } from './workbench-bindings.ts';

/** Everything that the providers of the features are bound to. Nothing is opened or sent yet. */
export function bindingsFor(config: AppConfig): readonly Binding[] {
  // Made once for each call and passed on, so that the areas below share one client, one session
  // store and one realtime connection. A second call would give a separate set with its own
  // tokens.
  const network = createNetwork(config);
  // signOutStepsProvider is filled twice at the end, and again by the journal and onboarding
  // bindings, so no single place shows what signing out does.
  return [
    override(apiBaseUrlProvider, config.apiBaseUrl),
    ...networkBindings(network),
    ...signInBindings(network),
    ...journalBindings,
    ...deviceBindings(network, config.environment),
    ...pushBindings(network, config.environment),
    ...homeBindings,
    ...shopWindowBindings(network, config),
    ...orderBindings(network),
    ...conversationBindings(network),
    override(alipaySitesProvider, config.alipay),
    ...workbenchBindings,
    ...messageSoundBindings,
    ...supportBindings(network),
    ...onboardingBindings,
    ...contentBindings,
    override(legalDocumentLinksProvider, LegalDocumentLinks.fromApiBaseUrl(config.apiBaseUrl)),
    fill(signOutStepsProvider, { closeAccount: forgetKeptImages, clearAccount: forgetRecentEmoji }),
    fill(signOutStepsProvider, { closeAccount: files.clearTemporary }),
  ];
}
