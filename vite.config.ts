import { readdirSync, readFileSync } from 'node:fs';
import { resolve } from 'node:path';
import react from '@vitejs/plugin-react';
import { defineConfig, type Plugin } from 'vite';

const here = import.meta.dirname;
const appPage = resolve(here, 'index.html');

/** Pages of the lab run under the same policy and configuration as the app: they take over its meta elements. */
const appHeadForLab: Plugin = {
  name: 'app-head-for-lab',
  transformIndexHtml: {
    order: 'pre',
    handler(html, { filename }) {
      if (filename === appPage) return html;
      const metas = readFileSync(appPage, 'utf8').match(/<(meta|link) .*>/g) ?? [];
      return html.replace(/<head>/, `<head>${metas.join('')}`);
    },
  },
};

const labPages = () =>
  readdirSync(resolve(here, 'lab'))
    .filter((file) => file.endsWith('.html'))
    .map((file) => resolve(here, 'lab', file));

// `--mode lab` builds the pages of lab/: they show single pieces to people and to browser tests and never ship.
export default defineConfig(({ mode }) => {
  const lab = mode === 'lab';
  return {
    root: lab ? resolve(here, 'lab') : here,
    // The host serves the bundle under a path of its own choosing.
    base: './',
    // The configuration of a phone's build. The demo backend writes its own into the page.
    envPrefix: ['APP_ENV', 'API_BASE_URL'],
    plugins: [react(), appHeadForLab],
    worker: { format: 'es' },
    build: {
      outDir: resolve(here, lab ? 'dist/lab' : 'dist/app'),
      emptyOutDir: true,
      target: 'chrome109',
      // The page's policy lets pictures come from data addresses, fonts not.
      assetsInlineLimit: (file) => (/\.(woff2?|ttf)$/.test(file) ? false : undefined),
      rollupOptions: { input: lab ? labPages() : appPage },
    },
  };
});
