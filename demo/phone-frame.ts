/*
 * Serves a script and a page that together put the app into a drawn phone on wide windows. The
 * script sends a wide top-level window from `/` to the frame page, which loads `/` again in an
 * iframe; there `window` is no longer `top`, so the same script lets the app run instead of
 * redirecting forever. Script and page are built once, when the module loads, and the routes hand
 * out the same text for each request.
 */
import { readFileSync } from 'node:fs';
import { Hono } from 'hono';
import { html, raw } from 'hono/html';
import type { DemoEnv } from './area.ts';
import { signInHelp } from './sign-in-help.ts';

/** For the app's head, before anything of the app: a wide window shows the app within a phone. */
export const phoneFrameScript = '/demo/phone-frame.js';

/**
 * Both the redirect in the script and the route below use this value, so they can't drift apart.
 * It must not be `/`, the one path that the script redirects.
 */
const framePage = '/demo/phone';

/**
 * Taking the smaller width keeps phones out: one with a screen of 390 may report an `innerWidth`
 * of 980 at first, and 390 stays below 600. `stop()` ends the loading of a page that is about to
 * be left, and `replace` leaves no entry for `/` in the history, which would send whoever goes
 * back straight here again.
 */
const script = `
  // A phone's browser lays the page out for a desktop until it has read how wide the page wants to be.
  const width = Math.min(innerWidth, screen.width);
  if (window === top && width >= 600 && location.pathname === '/') {
    stop();
    location.replace('${framePage}');
  }
`;

/**
 * The padding centres the phone, whose full height is 864px: in a window 1000px high, 500 - 432
 * leaves 68px above it and as much below. In one of 800px the padding stays at 24px and the phone
 * shrinks to 752px. `.closed` gets its `display` only without `hidden`, since a plain `display:
 * flex` would override that attribute and keep the cover in sight.
 */
const style = `
  * { box-sizing: border-box; }
  body {
    display: flex; align-items: center; justify-content: center; gap: clamp(24px, 6vw, 88px);
    margin: 0; padding: max(24px, 50vh - 432px) 24px; background: #F6EFE4; color: #1F1F1F;
    font: 15px/1.55 system-ui, "PingFang SC", "Noto Sans SC", sans-serif;
  }
  /* It stays in sight where the rest is longer than the window. */
  .stage { position: sticky; top: 24px; flex: none; align-self: flex-start; }
  .stage::before {
    position: absolute; inset: 50% auto auto 50%; width: min(550px, 48vw); border-radius: 50%;
    background: #FFF6C7; aspect-ratio: 1; content: ''; translate: -50% -50%;
  }
  .phone {
    position: relative; overflow: hidden; width: 410px; height: min(864px, 100vh - 48px);
    border: 10px solid #1F1F1F; border-radius: 44px; background: #FFE60F; box-shadow: 0 16px 48px #1F1F1F33;
  }
  iframe, .closed { position: absolute; inset: 0; width: 100%; height: 100%; border: 0; }
  .closed:not([hidden]) {
    display: flex; flex-direction: column; align-items: center; justify-content: center; gap: 24px;
    padding: 32px; background: #FFF6C7; text-align: center;
  }
  .closed p { max-width: 240px; }
  button { border: 0; background: none; color: inherit; font: inherit; font-weight: 600; cursor: pointer; }
  svg { display: block; }
  .icon { display: block; flex: none; overflow: hidden; width: 56px; border-radius: 25%; }
  button .icon { width: 88px; margin: 0 auto 8px; box-shadow: 0 6px 16px #1F1F1F26; }
  aside { flex: 0 1 440px; }
  header { display: flex; align-items: center; gap: 16px; }
  h1 { margin: 0; font-size: 28px; line-height: 1.2; }
  h2 { margin: 24px 0 4px; font-size: 17px; }
  p { margin: 0; }
  header + p { margin-top: 16px; }
  ul { display: grid; gap: 8px; margin: 12px 0 0; padding: 0; list-style: none; }
  li { display: flex; align-items: center; gap: 12px; padding: 10px 14px; border-radius: 16px; background: #FFF; }
  li img, li .face { flex: none; width: 44px; height: 44px; border-radius: 50%; background: #FFF6C7; }
  li .face { display: grid; place-items: center; font-weight: 600; }
  .number { font-variant-numeric: tabular-nums; user-select: all; }
  small { display: block; color: #6B645B; font-size: 13px; line-height: 1.4; }
  @media (max-width: 719px) {
    body { flex-direction: column; padding: 16px 24px; }
    .stage { position: relative; top: 0; align-self: center; }
    /* Beneath it, what the app is comes into sight. */
    .phone { height: calc(100vh - 120px); }
    aside { flex: none; }
  }
  @media (max-width: 599px) {
    body { padding-top: 0; }
    .phone { width: 100vw; border: 0; border-radius: 0; }
  }
`;

/**
 * Read while the module loads, so a missing logo fails the import rather than a request. `raw`
 * keeps the SVG from being escaped into visible text.
 */
const appIcon = html`<span class="icon">${raw(readFileSync(new URL('../src/assets/branding/corvane-login-logo.svg', import.meta.url), 'utf8'))}</span>`;

/**
 * An account without a photo shows the first character of its name instead. The script can read
 * the frame's `contentDocument` because the app comes from the same origin. When the frame has
 * loaded `about:blank`, the cover appears; its button loads `/` again, and the load event of that
 * page hides the cover.
 */
const page = html`<!doctype html>
<html lang="en">
  <head>
    <meta charset="utf-8">
    <meta name="viewport" content="width=device-width">
    <link rel="icon" href="data:,">
    <title>澜栖汇 · Demo</title>
    <style>${raw(style)}</style>
  </head>
  <body>
    <div class="stage">
      <div class="phone">
        <iframe src="/" title="澜栖汇" allow="camera; microphone; geolocation; clipboard-read; clipboard-write; fullscreen"></iframe>
        <div class="closed" hidden>
          <button type="button">${appIcon}澜栖汇</button>
          <p>The app has closed, as it does on a phone. Tap it to open it again.</p>
        </div>
      </div>
    </div>
    <aside>
      <header>
        ${appIcon}
        <div>
          <h1>澜栖汇</h1>
          Massage that comes to your home
        </div>
      </header>
      <p>
        Customers find a technician, book a visit, pay and chat. Technicians take the orders and get paid.
        This is a demo: people and money are made up, and each start of it begins anew.
      </p>
      <h2>Who you can be</h2>
      <p>${signInHelp.how}</p>
      <ul>
        ${signInHelp.accounts.map(
          ({ phone, name, about, photoUrl }) => html`
            <li>
              ${photoUrl ? html`<img src="${photoUrl}" alt="">` : html`<span class="face">${name[0]}</span>`}
              <div><span class="number">${phone}</span> <b>${name}</b><small>${about}</small></div>
            </li>`,
        )}
      </ul>
      <h2>Play both sides</h2>
      <p>
        Open this page a second time, in a private window of Chrome or Edge or in another browser:
        林晓棠 books there, and 沈知夏 takes the order here.
      </p>
    </aside>
    <script>
      const app = document.querySelector('iframe');
      const closed = document.querySelector('.closed');
      // There the app goes when somebody refuses its privacy policy.
      app.addEventListener('load', () => { closed.hidden = app.contentDocument?.URL !== 'about:blank'; });
      closed.querySelector('button').addEventListener('click', () => { app.src = '/'; });
    </script>
  </body>
</html>`;

/** The app is made for phones: on a desktop, the demo shows it at the size of one. */
export function phoneFrameRoutes(): Hono<DemoEnv> {
  const routes = new Hono<DemoEnv>();
  // The type is given explicitly because `c.body` doesn't know that this text is a script.
  routes.get(phoneFrameScript, (c) => c.body(script, 200, { 'Content-Type': 'text/javascript' }));
  routes.get(framePage, (c) => c.html(page));
  return routes;
}
