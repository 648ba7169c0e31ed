import '#shared/ui/theme/theme.css';
import { createRoot } from 'react-dom/client';
import { PrivacyConsentApp } from '#app/consent/privacy-consent-app.tsx';
import { privacyConsentOptionsProvider } from '#app/consent/privacy-consent-controller.ts';
import { privacyConsentStore } from '#app/consent/privacy-consent-store.ts';
import { UnsupportedPage, WindowGate } from '#app/window/window-gate.tsx';
import { AppConfig } from '#core/config/app-config.ts';
import { withTimeLimit } from '#core/errors/time-limit.ts';
import {
  LegalDocumentLinks,
  legalDocumentLinksProvider,
} from '#features/legal/domain/legal-document-links.ts';
import { host } from '#platform/host/index.ts';
import { followSurroundings } from '#platform/host/surroundings-style.ts';
import { findObstacle } from '#platform/support.ts';
import { lockWindow } from '#platform/window-lock.ts';
import { forgetCursors } from '#runtime/forget-cursors.ts';
import { Container, override, ProviderScope } from '#runtime/providers/index.ts';

const platform = 'cn.kestrafe.customer/platform';

const longestWaitForPhoneMs = 2_000;

/**
 * After somebody has typed, the browser also marks what gets the focus next, on phones too. Only those who walk through
 * the page with the Tab key need that.
 */
function markFocusForKeyboards() {
  const root = document.documentElement;
  const point = () => root.toggleAttribute('data-pointed', true);
  const walk = ({ key }: KeyboardEvent) => key === 'Tab' && root.toggleAttribute('data-pointed', false);
  document.addEventListener('pointerdown', point, { capture: true });
  document.addEventListener('keydown', walk, { capture: true });
}

async function main() {
  // Throws before anything is shown: a build without a sound backend address must not look like it works.
  const config = AppConfig.fromEnvironment();
  forgetCursors();
  markFocusForKeyboards();
  const root = createRoot(document.getElementById('root') as HTMLElement);
  // Neither the size of the bars nor their colour is worth a start that fails.
  host.invoke(platform, 'setSystemBars', { icons: 'dark' }).catch(() => undefined);
  await withTimeLimit(longestWaitForPhoneMs, followSurroundings()).catch(() => undefined);
  const obstacle = await findObstacle();
  if (obstacle) {
    root.render(<UnsupportedPage obstacle={obstacle} />);
    return;
  }
  const container = new Container([
    override(legalDocumentLinksProvider, LegalDocumentLinks.fromApiBaseUrl(config.apiBaseUrl)),
    override(privacyConsentOptionsProvider, {
      store: privacyConsentStore,
      startApplication: async () => {
        const { startApplication } = await import('#app/start-application.tsx');
        return startApplication(config);
      },
      exitApplication: () => host.invoke(platform, 'exit'),
    }),
  ]);
  root.render(
    <WindowGate lock={lockWindow()}>
      <ProviderScope container={container}>
        <PrivacyConsentApp />
      </ProviderScope>
    </WindowGate>,
  );
}

void main();
