import type { AppConfig } from '#core/config/app-config.ts';
import {
  LegalDocumentLinks,
  legalDocumentLinksProvider,
} from '#features/legal/domain/legal-document-links.ts';
import { type Binding, override } from '#runtime/providers/index.ts';
import { addressBindings } from './address-bindings.ts';
import { appModeBindings } from './app-mode-bindings.ts';
import { bookingBindings } from './booking-bindings.ts';
import { clientFeatureBindings } from './client-feature-bindings.ts';
import { contentBindings } from './content-bindings.ts';
import { couponBindings } from './coupon-bindings.ts';
import { deviceBindings } from './device-bindings.ts';
import { homeBindings } from './home-bindings.ts';
import { invitationBindings } from './invitation-bindings.ts';
import { locationBindings } from './location-bindings.ts';
import { createNetwork, networkBindings } from './network-bindings.ts';
import { orderBindings } from './order-bindings.ts';
import { portalBindings } from './portal-bindings.ts';
import { profileBindings } from './profile-bindings.ts';
import { pushBindings } from './push-bindings.ts';
import { shopWindowBindings } from './shop-window-bindings.ts';
import { signInBindings } from './sign-in-bindings.ts';
import { slotBindings } from './slot-bindings.ts';
import { workerBindings } from './worker-bindings.ts';
import { workerHomeBindings } from './worker-home-bindings.ts';

/** Everything that the providers of the features are bound to. Nothing is opened or sent yet. */
export function bindingsFor(config: AppConfig): readonly Binding[] {
  const network = createNetwork(config);
  return [
    ...networkBindings(network),
    ...signInBindings(network),
    ...clientFeatureBindings(network),
    ...deviceBindings(network, config.environment),
    ...pushBindings(network, config.environment),
    ...profileBindings(network),
    ...locationBindings(network),
    ...addressBindings(network),
    ...homeBindings,
    ...shopWindowBindings(network, config),
    ...orderBindings(network, config),
    ...couponBindings(network),
    ...invitationBindings(network),
    ...bookingBindings(network, config),
    ...workerBindings(network, config),
    ...workerHomeBindings(network),
    ...portalBindings(network),
    ...contentBindings(network),
    ...appModeBindings,
    override(legalDocumentLinksProvider, LegalDocumentLinks.fromApiBaseUrl(config.apiBaseUrl)),
    ...slotBindings,
  ];
}
