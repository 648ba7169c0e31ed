import { ApiConnectionException } from '#api/client/errors.ts';
import { readUrl } from '#core/network/read-url.ts';

const timeoutMs = 20_000;

/**
 * Fetches a document for a frame that has no address of its own: whatever it refers to is made absolute, and what
 * could run or lead away by itself is left out.
 */
export async function loadLegalDocument(url: string): Promise<string> {
  const response = await fetch(url, {
    cache: 'no-store',
    credentials: 'omit',
    signal: AbortSignal.timeout(timeoutMs),
  });
  if (!response.ok) throw new ApiConnectionException();
  const document = new DOMParser().parseFromString(await response.text(), 'text/html');
  for (const element of document.querySelectorAll('script, base, meta[http-equiv], iframe, object, embed'))
    element.remove();
  for (const attribute of ['href', 'src']) {
    for (const element of document.querySelectorAll(`[${attribute}]`)) {
      element.setAttribute(attribute, absolute(element.getAttribute(attribute) ?? '', url));
    }
  }
  return `<!doctype html>${document.documentElement.outerHTML}`;
}

function absolute(address: string, base: string) {
  return readUrl(address, base)?.href ?? address;
}
