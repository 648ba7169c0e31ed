import '#shared/ui/theme/theme.css';
import { StrictMode } from 'react';
import { createRoot } from 'react-dom/client';
import { regionRepositoryProvider } from '#core/regions/regions.ts';
import { signInAgainProvider } from '#core/session/sign-out.ts';
import { forgetCursors } from '#runtime/forget-cursors.ts';
import { connectBackButton, NavigationView, routeStackProvider } from '#runtime/navigation/index.ts';
import { Container, override, ProviderScope } from '#runtime/providers/index.ts';
import { CorvaneToast } from '#shared/ui/toast/corvane-toast.ts';
import { CorvaneToastOverlay } from '#shared/ui/toast/corvane-toast-overlay.tsx';
import { accountSection } from './kit/account.tsx';
import { barsSection } from './kit/bars.tsx';
import { buttonsSection } from './kit/buttons.tsx';
import { chatSection } from './kit/chat.tsx';
import { couponSection } from './kit/coupon.tsx';
import { dialogsSection } from './kit/dialogs.tsx';
import { feedbackSection } from './kit/feedback.tsx';
import { formsSection } from './kit/forms.tsx';
import { gallerySection } from './kit/gallery.tsx';
import { imagesSection } from './kit/images.tsx';
import { Kit, type KitSection } from './kit/kit-page.tsx';
import { listsSection } from './kit/lists.tsx';
import { locationSection } from './kit/location.tsx';
import { messagesSection } from './kit/messages.tsx';
import { navigationBarSection } from './kit/navigation-bar.tsx';
import { ordersSection } from './kit/orders.tsx';
import { paymentSection } from './kit/payment.tsx';
import { pickersSection } from './kit/pickers.tsx';
import { postsSection } from './kit/posts.tsx';
import { sampleRegions } from './kit/sample-regions.ts';
import { errorsSection, skeletonsSection, statesSection } from './kit/states.tsx';
import { surfacesSection } from './kit/surfaces.tsx';
import { swipeSection } from './kit/swipe.tsx';
import { tabsSection } from './kit/tabs.tsx';
import { textSection } from './kit/text.tsx';
import { themeSection } from './kit/theme.tsx';
import { timersSection } from './kit/timers.tsx';
import { workbenchSection } from './kit/workbench.tsx';

// `kit.html?only=buttons` shows one section alone, `&scale=1.5` with larger texts.
const sections: KitSection[] = [
  themeSection,
  textSection,
  buttonsSection,
  dialogsSection,
  barsSection,
  navigationBarSection,
  surfacesSection,
  statesSection,
  errorsSection,
  skeletonsSection,
  listsSection,
  messagesSection,
  tabsSection,
  formsSection,
  pickersSection,
  timersSection,
  imagesSection,
  gallerySection,
  swipeSection,
  feedbackSection,
  chatSection,
  postsSection,
  couponSection,
  locationSection,
  accountSection,
  ordersSection,
  paymentSection,
  workbenchSection,
];

const query = new URLSearchParams(location.search);
const only = query.get('only');
document.documentElement.style.setProperty('--text-scale', query.get('scale') ?? '1');

const container = new Container([
  override(regionRepositoryProvider, sampleRegions),
  override(signInAgainProvider, async () => CorvaneToast.info('已退出登录')),
]);
forgetCursors();
connectBackButton(container.notifier(routeStackProvider));

createRoot(document.getElementById('root') as HTMLElement).render(
  <StrictMode>
    <ProviderScope container={container}>
      <NavigationView
        root={<Kit sections={sections.filter(({ id }) => !only || id === only)} />}
        overlay={<CorvaneToastOverlay />}
      />
    </ProviderScope>
  </StrictMode>,
);
