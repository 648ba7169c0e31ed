import { Hono } from 'hono';
import { html } from 'hono/html';
import type { DemoEnv } from './area.ts';
import { signInHelp } from './sign-in-help.ts';

/** For the app's head, before anything of the app: a wide window shows the app within a phone. */
export const phoneFrameScript = '/demo/phone-frame.js';

const framePage = '/demo/phone';

const script = `
  // A phone's browser lays the page out for a desktop until it has read how wide the page wants to be.
  const width = Math.min(innerWidth, screen.width);
  if (window === top && width >= 600 && location.pathname === '/') {
    stop();
    location.replace('${framePage}');
  }
`;

const style = `
  body {
    display: flex; align-items: center; justify-content: center; gap: 64px;
    height: 100vh; margin: 0; background: #F6EFE4; color: #1F1F1F; font: 15px/1.6 system-ui, sans-serif;
  }
  iframe {
    box-sizing: content-box; width: 390px; height: min(844px, 100vh - 48px);
    border: 10px solid #1F1F1F; border-radius: 44px; background: #FFE60F; box-shadow: 0 16px 48px #1F1F1F33;
  }
  aside { max-width: 380px; }
  h1 { margin: 0 0 8px; font-size: 24px; }
  dt { margin-top: 12px; font-weight: 600; }
  dd { margin: 0; }
  @media (max-width: 900px) { aside { display: none; } }
  @media (max-width: 599px) {
    iframe { width: 100vw; height: 100vh; border: 0; border-radius: 0; }
  }
`;

const page = html`<!doctype html>
<html lang="en">
  <head>
    <meta charset="utf-8">
    <meta name="viewport" content="width=device-width">
    <link rel="icon" href="data:,">
    <title>澜栖汇</title>
    <style>${style}</style>
  </head>
  <body>
    <iframe src="/" title="澜栖汇" allow="camera; microphone; geolocation; clipboard-read; clipboard-write; fullscreen"></iframe>
    <aside>
      <h1>澜栖汇</h1>
      <p>${signInHelp.how}</p>
      <dl>${signInHelp.accounts.map(({ phone, name, about }) => html`<dt>${phone} ${name}</dt><dd>${about}</dd>`)}</dl>
    </aside>
  </body>
</html>`;

/** The app is made for phones: on a desktop, the demo shows it at the size of one. */
export function phoneFrameRoutes(): Hono<DemoEnv> {
  const routes = new Hono<DemoEnv>();
  routes.get(phoneFrameScript, (c) => c.body(script, 200, { 'Content-Type': 'text/javascript' }));
  routes.get(framePage, (c) => c.html(page));
  return routes;
}
