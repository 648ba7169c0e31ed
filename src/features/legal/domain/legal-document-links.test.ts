import { expect, test } from 'vitest';
import {
  canOpenLegalLinkExternally,
  isSameLegalDocument,
  LegalDocumentLinks,
  linkedLegalDocumentType,
} from './legal-document-links.ts';

const folder = 'https://api.example.com/api/v1/public/legal/';
const agreement = new URL('user-agreement.html', folder);

test('the documents lie under the API base, with or without its trailing slash', () => {
  for (const base of ['https://api.example.com/api/v1', 'https://api.example.com/api/v1/']) {
    const links = LegalDocumentLinks.fromApiBaseUrl(base);
    expect(links.resolve('userAgreement')).toBe(agreement.href);
    expect(links.resolve('technicalSupport')).toBe(`${folder}technical-support.html`);
  }
});

test('links are told apart by where they lead', () => {
  const to = (target: string) => new URL(target, agreement);
  expect(isSameLegalDocument(agreement, to('#chapter-2'))).toBe(true);
  expect(linkedLegalDocumentType(agreement, to('privacy-policy.html?from=agreement'))).toBe('privacyPolicy');
  expect(linkedLegalDocumentType(agreement, to('../privacy-policy.html'))).toBeUndefined();
  expect(
    linkedLegalDocumentType(
      agreement,
      to('https://elsewhere.example/api/v1/public/legal/privacy-policy.html'),
    ),
  ).toBeUndefined();
  expect(
    ['tel:4000000000', 'mailto:a@b.cn', 'https://b.cn', 'http://b.cn', 'javascript:1'].map((link) =>
      canOpenLegalLinkExternally(to(link)),
    ),
  ).toEqual([true, true, true, false, false]);
});
