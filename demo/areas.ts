import type { Area } from './area.ts';
import { accountBindings } from './areas/account-bindings.ts';
import { accountBlocks } from './areas/account-blocks.ts';
import { accountDevices } from './areas/account-devices.ts';
import { accountProfile } from './areas/account-profile.ts';
import { accountSecurity } from './areas/account-security.ts';
import { addresses } from './areas/addresses.ts';
import { afterSales } from './areas/after-sales.ts';
import { appVersions } from './areas/app-versions.ts';
import { bookings } from './areas/bookings.ts';
import { checkout } from './areas/checkout.ts';
import { clientFeatures } from './areas/client-features.ts';
import { conversationPartners } from './areas/conversation-partners.ts';
import { conversationStories } from './areas/conversation-stories.ts';
import { conversations } from './areas/conversations.ts';
import { coupons } from './areas/coupons.ts';
import { incidents } from './areas/incidents.ts';
import { invitations } from './areas/invitations.ts';
import { legal } from './areas/legal.ts';
import { map } from './areas/map.ts';
import { orderStories } from './areas/order-stories.ts';
import { orders } from './areas/orders.ts';
import { portalFeedback } from './areas/portal-feedback.ts';
import { portalNotices } from './areas/portal-notices.ts';
import { push } from './areas/push.ts';
import { realtime } from './areas/realtime.ts';
import { regions } from './areas/regions.ts';
import { regularVisits } from './areas/regular-visits.ts';
import { reviews } from './areas/reviews.ts';
import { sessions } from './areas/sessions.ts';
import { shopWindow } from './areas/shop-window.ts';
import { socialContent } from './areas/social-content.ts';
import { supportChat } from './areas/support-chat.ts';
import { supportStaff } from './areas/support-staff.ts';
import { technicians } from './areas/technicians.ts';
import { timetable } from './areas/timetable.ts';
import { uploads } from './areas/uploads.ts';
import { visitPartners } from './areas/visit-partners.ts';
import { visits } from './areas/visits.ts';
import { wechat } from './areas/wechat.ts';
import { workbench } from './areas/workbench.ts';
import { workerApplication } from './areas/worker-application.ts';
import { workerFinance } from './areas/worker-finance.ts';
import { workerProfiles } from './areas/worker-profiles.ts';
import { workerSchedules } from './areas/worker-schedules.ts';
import { workerServiceAreas } from './areas/worker-service-areas.ts';
import { workerShowcase } from './areas/worker-showcase.ts';

/** Everything that the backend can do. A new subject is a module in `areas/` and a line here. */
export const areas: readonly Area[] = [
  timetable,
  legal,
  sessions,
  wechat,
  accountProfile,
  accountBindings,
  accountBlocks,
  accountSecurity,
  realtime,
  uploads,
  clientFeatures,
  appVersions,
  accountDevices,
  push,
  // Watches what the areas below answer.
  visitPartners,
  workerProfiles,
  workerApplication,
  regions,
  map,
  shopWindow,
  addresses,
  orders,
  workerSchedules,
  workerServiceAreas,
  bookings,
  coupons,
  reviews,
  socialContent,
  workerShowcase,
  portalNotices,
  portalFeedback,
  technicians,
  checkout,
  visits,
  workbench,
  invitations,
  afterSales,
  incidents,
  orderStories,
  regularVisits,
  workerFinance,
  conversations,
  conversationStories,
  supportChat,
  // Only from here on does anybody answer.
  supportStaff,
  conversationPartners,
];
