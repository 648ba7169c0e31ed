import { useEffect, useState } from 'react';
import { ApiConnectionException } from '#api/client/errors.ts';
import { readUrl } from '#core/network/read-url.ts';
import { useRoute } from '#runtime/navigation/index.ts';
import { openLink } from '#shared/presentation/phone-apps.ts';
import { CorvaneAppBar } from '#shared/ui/bars/corvane-app-bar.tsx';
import { CorvanePage } from '#shared/ui/bars/corvane-page.tsx';
import { useAttempt } from '#shared/ui/buttons/use-attempt.ts';
import { CorvaneCircularProgress } from '#shared/ui/states/corvane-circular-progress.tsx';
import { CorvaneErrorState } from '#shared/ui/states/corvane-error-state.tsx';
import { useTextScale } from '#shared/ui/theme/text-scale.tsx';
import { CorvaneToast } from '#shared/ui/toast/corvane-toast.ts';
import {
  canOpenLegalLinkExternally,
  isSameLegalDocument,
  legalDocumentTitle,
  linkedLegalDocumentType,
} from '../domain/legal-document-links.ts';
import styles from './legal-document-web-view-page.module.css';

interface LegalDocumentWebViewPageProps {
  url: string;
  title: string;
}

/** Shows one legal document, lets it link to its siblings and hands other links to the system. */
export function LegalDocumentWebViewPage({ url, title }: LegalDocumentWebViewPageProps) {
  const [attempt, setAttempt] = useState(0);
  return (
    <CorvanePage appBar={<CorvaneAppBar title={title} />} className={styles.content}>
      <LegalDocument key={attempt} url={url} title={title} onRetry={() => setAttempt(attempt + 1)} />
    </CorvanePage>
  );
}

function LegalDocument({ url, title, onRetry }: LegalDocumentWebViewPageProps & { onRetry: () => void }) {
  const route = useRoute();
  const followLink = useLinkPolicy(url);
  const textScale = useTextScale();
  const [content, setContent] = useState<HTMLElement>();
  const [shown, setShown] = useState(false);
  const [failed, setFailed] = useState(false);

  useEffect(() => {
    let closed = false;
    const load = async () => {
      const loaded = loadLegalDocument(url);
      // Laying out a long document would make the page's entrance stutter.
      await Promise.all([loaded, route.entered]);
      if (!closed) setContent(await loaded);
    };
    load().catch(() => setFailed(true));
    return () => {
      closed = true;
    };
  }, [url, route]);

  if (failed) {
    return (
      <CorvaneErrorState
        type="network"
        title="协议加载失败"
        message="请检查网络连接后重新加载"
        actionLabel="重新加载"
        onAction={onRetry}
      />
    );
  }
  return (
    <>
      {content && (
        <iframe
          className={styles.document}
          title={title}
          srcDoc="<!doctype html>"
          // Without scripts inside, its own origin only lets this page catch the links.
          sandbox="allow-same-origin"
          onLoad={({ currentTarget: { contentDocument } }) => {
            if (!contentDocument) return;
            // Put in afterwards: a frame has loaded only when the last of its pictures has come, or failed.
            contentDocument.documentElement.replaceWith(contentDocument.importNode(content, true));
            contentDocument.documentElement.style.zoom = String(textScale);
            contentDocument.addEventListener('click', followLink);
            showPlace(contentDocument, new URL(url));
            setShown(true);
          }}
        />
      )}
      <div className={shown ? styles.loaded : styles.loading}>
        <CorvaneCircularProgress />
      </div>
    </>
  );
}

/** Handles taps on links in the document at `url`. */
function useLinkPolicy(url: string) {
  const route = useRoute();
  const attempt = useAttempt(() => CorvaneToast.info('暂时无法打开该链接', 4000));

  return async (event: MouseEvent) => {
    // Drawings have links of their own kind, which would replace the page.
    const link = (event.target as Element).closest('a');
    if (!link) return;
    event.preventDefault();
    const current = new URL(url);
    const target = readUrl(link.getAttribute('href') ?? '');
    if (!target) return;
    if (isSameLegalDocument(current, target)) {
      showPlace(link.ownerDocument, target);
      return;
    }
    const type = linkedLegalDocumentType(current, target);
    if (type) {
      void route.push(<LegalDocumentWebViewPage url={target.href} title={legalDocumentTitle(type)} />);
    } else if (canOpenLegalLinkExternally(target)) {
      await attempt(async () => {
        if (!(await openLink(target.href))) throw new Error(target.href);
      });
    }
  };
}

/** Scrolls to what the address names after its `#`. */
const showPlace = (document: Document, url: URL) =>
  document.getElementById(fragmentOf(url))?.scrollIntoView();

/** Empty when it is written wrongly. */
function fragmentOf({ hash }: URL): string {
  try {
    return decodeURIComponent(hash.slice(1));
  } catch {
    return '';
  }
}

const timeoutMs = 20_000;

/**
 * Loads a document for a frame that has no address of its own: its links are made absolute, and whatever could run
 * or navigate by itself is removed.
 */
async function loadLegalDocument(url: string): Promise<HTMLElement> {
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
  return document.documentElement;
}

function absolute(address: string, base: string) {
  return readUrl(address, base)?.href ?? address;
}
