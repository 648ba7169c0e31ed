import type { AlipaySites } from '#core/config/app-config.ts';
import { readUrl } from '#core/network/read-url.ts';
import { port } from '#runtime/providers/index.ts';

export const alipaySitesProvider = port<AlipaySites>('AlipaySites');

const longestPaymentUrl = 4096;

/** Whether a link from the backend may be opened as a payment page. */
export function isAlipayPaymentUrl(text: string, { paymentOrigin }: AlipaySites): boolean {
  const url = readUrl(text);
  return (
    url !== undefined &&
    // The parser would quietly mend all of these.
    !/[\s\\#]/.test(text) &&
    text.length <= longestPaymentUrl &&
    url.origin === paymentOrigin &&
    !url.username &&
    !url.password &&
    url.pathname.length > 1
  );
}

/** Where the payment page may go by itself. The host holds to it. */
export const alipayWebNavigation = ({ paymentOrigin, webOrigin }: AlipaySites) => [
  { origin: paymentOrigin, subdomains: false },
  { origin: webOrigin, subdomains: true },
];

/** The link that opens the Alipay app, if that is what the payment page asks for. */
export function alipayExternalNavigation(
  text: string,
  { appHost, appPackage }: AlipaySites,
): string | undefined {
  const intent = `#Intent;scheme=alipays;package=${appPackage};end`;
  const isIntent = text.startsWith('intent://') && text.endsWith(intent);
  const link = isIntent ? `alipays://${text.slice('intent://'.length, text.indexOf('#Intent;'))}` : text;
  // Old browsers find no host in addresses of an app.
  const [, address] = /^alipays?:\/\/([^?#]*)/.exec(link) ?? [];
  return address === `${appHost}/startapp` ? link : undefined;
}
