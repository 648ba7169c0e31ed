import { port } from '#runtime/providers/index.ts';

export type LegalDocumentType = 'userAgreement' | 'privacyPolicy' | 'helpCenter' | 'technicalSupport';

const documents: Record<LegalDocumentType, { title: string; file: string }> = {
  userAgreement: { title: '用户协议', file: 'user-agreement.html' },
  privacyPolicy: { title: '隐私政策', file: 'privacy-policy.html' },
  helpCenter: { title: '帮助中心', file: 'help-center.html' },
  technicalSupport: { title: '技术支持', file: 'technical-support.html' },
};

export const legalDocumentTitle = (type: LegalDocumentType) => documents[type].title;

/** The addresses of the legal documents, which share one folder of the backend. */
export class LegalDocumentLinks {
  readonly #folder: string;

  private constructor(folder: string) {
    this.#folder = folder;
  }

  static fromApiBaseUrl(apiBaseUrl: string) {
    return new LegalDocumentLinks(`${apiBaseUrl.replace(/\/$/, '')}/public/legal/`);
  }

  resolve(type: LegalDocumentType) {
    return this.#folder + documents[type].file;
  }
}

export const legalDocumentLinksProvider = port<LegalDocumentLinks>(
  'LegalDocumentLinks',
  'LegalDocumentLinks 尚未配置',
);

const sameOrigin = (a: URL, b: URL) => a.protocol === b.protocol && a.host === b.host;
const folderOf = (url: URL) => url.pathname.slice(0, url.pathname.lastIndexOf('/') + 1);

/** Ignores query and fragment. */
export const isSameLegalDocument = (a: URL, b: URL) => sameOrigin(a, b) && a.pathname === b.pathname;

/** Which legal document a link opens, if it is in the same folder as the current one. */
export function linkedLegalDocumentType(current: URL, target: URL): LegalDocumentType | undefined {
  if (!sameOrigin(current, target) || folderOf(current) !== folderOf(target)) return undefined;
  const file = target.pathname.slice(folderOf(target).length);
  return (Object.keys(documents) as LegalDocumentType[]).find((type) => documents[type].file === file);
}

export const canOpenLegalLinkExternally = (url: URL) => ['https:', 'mailto:', 'tel:'].includes(url.protocol);
