import type { Answers } from './answers.ts';
import type { Frame, WebViewEvent } from './contract.ts';
import type { Incoming } from './incoming.ts';

type WebViewAnswers = Pick<
  NonNullable<Answers['cn.kestrafe.customer/platform']>,
  'openWebView' | 'placeWebView' | 'closeWebView'
>;

/** Frames above the page. A browser can't watch where they go, so nothing is ever reported as blocked. */
export function browserWebViews(incoming: Incoming): WebViewAnswers {
  const frames = new Map<string, HTMLIFrameElement>();
  const send = (event: WebViewEvent) => incoming.event('cn.kestrafe.customer/platform/web_view', event);
  return {
    openWebView: ({ id, url, frame, visible, javaScript }) => {
      const element = document.createElement('iframe');
      element.setAttribute('sandbox', javaScript ? 'allow-scripts allow-forms allow-same-origin' : '');
      element.addEventListener('load', () => send({ id, type: 'loaded' }));
      element.src = url;
      place(element, frame);
      element.hidden = !visible;
      frames.set(id, element);
      document.body.append(element);
    },
    placeWebView: ({ id, frame, visible }) => {
      const element = frames.get(id);
      if (element === undefined) return;
      place(element, frame);
      element.hidden = !visible;
    },
    closeWebView: ({ id }) => {
      frames.get(id)?.remove();
      frames.delete(id);
    },
  };
}

function place(element: HTMLElement, { left, top, width, height }: Frame): void {
  Object.assign(element.style, {
    position: 'fixed',
    border: '0',
    left: `${left}px`,
    top: `${top}px`,
    width: `${width}px`,
    height: `${height}px`,
  });
}
