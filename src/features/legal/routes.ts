import { lazyPage, type Navigator } from '#runtime/navigation/index.ts';
import type { Providers } from '#runtime/providers/index.ts';
import {
  type LegalDocumentType,
  legalDocumentLinksProvider,
  legalDocumentTitle,
} from './domain/legal-document-links.ts';

const legalDocumentWebViewPage = lazyPage(() =>
  import('./presentation/legal-document-web-view-page.tsx').then((module) => module.LegalDocumentWebViewPage),
);

/** Opens a document of the backend's legal folder; resolves when its page is closed. */
export function openLegalDocument(navigator: Navigator, providers: Providers, type: LegalDocumentType) {
  const url = providers.read(legalDocumentLinksProvider).resolve(type);
  return navigator.push(legalDocumentWebViewPage({ url, title: legalDocumentTitle(type) }), {
    name: 'legalDocument',
  });
}

const legalDocumentsPage = lazyPage(() =>
  import('./presentation/legal-documents-page.tsx').then((module) => module.LegalDocumentsPage),
);

/** Opens the list of the agreements. */
export const openLegalDocuments = (navigator: Navigator) =>
  navigator.push(legalDocumentsPage(), { name: 'legalDocuments' });
