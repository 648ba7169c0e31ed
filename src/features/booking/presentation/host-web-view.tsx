import { useEffect, useEffectEvent, useRef, useState, useSyncExternalStore } from 'react';
import { type AllowedSite, host, type WebViewEvent } from '#platform/host/index.ts';
import { useIsTop, useRoute } from '#runtime/navigation/index.ts';
import { shownToast } from '#shared/ui/toast/corvane-toast.ts';
import styles from './host-web-view.module.css';

const platform = 'cn.kestrafe.customer/platform';

interface HostWebViewProps {
  url: string;
  /** Where the pages inside may go by themselves; anything else arrives as `blocked`. */
  allowed: readonly AllowedSite[];
  visible: boolean;
  onEvent: (event: WebViewEvent) => void;
}

/**
 * Keeps a place on the page for a web view of the host. That one lies above everything, so it hides while there is
 * something else to see.
 */
export function HostWebView({ url, allowed, visible, onEvent }: HostWebViewProps) {
  const route = useRoute();
  const isTop = useIsTop();
  const toast = useSyncExternalStore(shownToast.subscribe, shownToast.get);
  const place = useRef<HTMLDivElement>(null);
  const [isOpen, setOpen] = useState(false);
  const [id] = useState(() => crypto.randomUUID());
  const isSeen = visible && isTop && !toast;
  const receive = useEffectEvent((event: WebViewEvent) => event.id === id && onEvent(event));

  const open = useEffectEvent(() => {
    if (!route.isOpen()) return;
    const request = { id, url, allowed, javaScript: true, frame: frameOf(place.current), visible: isSeen };
    host.invoke(platform, 'openWebView', request).then(
      () => setOpen(true),
      () => receive({ id, type: 'failed' }),
    );
  });
  useEffect(() => {
    let isLeft = false;
    const stopListening = host.events('cn.kestrafe.customer/platform/web_view', receive);
    const close = () => {
      if (isLeft) return;
      isLeft = true;
      stopListening();
      void host.invoke(platform, 'closeWebView', { id }).catch(() => undefined);
    };
    // Before that the page is still moving in.
    void route.entered.then(() => isLeft || open());
    // A closed page can be seen for a moment longer.
    void route.result.then(close);
    return close;
  }, [route, id]);

  useEffect(() => {
    if (!isOpen || !place.current) return;
    const update = () => {
      const change = { id, frame: frameOf(place.current), visible: isSeen };
      void host.invoke(platform, 'placeWebView', change).catch(() => undefined);
    };
    const size = new ResizeObserver(update);
    size.observe(place.current);
    return () => size.disconnect();
  }, [isOpen, isSeen, id]);

  return <div ref={place} className={styles.place} />;
}

function frameOf(element: HTMLElement | null) {
  const { left = 0, top = 0, width = 0, height = 0 } = element?.getBoundingClientRect() ?? {};
  return { left, top, width, height };
}
