import { readFileSync } from 'node:fs';
import { resolve } from 'node:path';
import react from '@vitejs/plugin-react';
import { defineConfig, type Plugin } from 'vite';
import { packageLicenses } from './scripts/package-licenses.ts';
import { thirdPartyLicenses } from './src/features/legal/domain/third-party-licenses.ts';

const appPage = resolve(import.meta.dirname, 'index.html');

/** Pages of the lab run under the same policy as the app: they take over what its head says. */
const appHeadForLab: Plugin = {
  name: 'app-head-for-lab',
  transformIndexHtml: {
    order: 'pre',
    handler(html, { filename }) {
      if (filename === appPage) return html;
      const metas = readFileSync(appPage, 'utf8').match(/<meta .*>/g) ?? [];
      return html.replace('<head>', `<head>${metas.join('')}<link rel="icon" href="data:,">`);
    },
  },
};

const licenses: Plugin = {
  name: 'licenses',
  apply: 'build',
  generateBundle() {
    for (const { text } of thirdPartyLicenses) {
      this.emitFile({
        type: 'asset',
        fileName: text,
        source: readFileSync(resolve(import.meta.dirname, 'src', text)),
      });
    }
  },
};

/** Has every `import()` of the app go through `loadPiece`, in place of Vite's own function. */
const pieces: Plugin = {
  name: 'pieces',
  transform: {
    filter: { id: /^\0vite\/preload-helper\.js$/ },
    handler: () => `
      import { loadPiece } from ${JSON.stringify(resolve(import.meta.dirname, 'src/core/network/load-piece.ts'))};
      export const __vitePreload = loadPiece;
      export const __vitePreloadThunk = (...parts) => loadPiece(...parts).then((part) => part?.());
    `,
  },
};

const packages = packageLicenses('assets/legal/packages.md');

/** On a busy machine they would be the first thing that `npm start` says. */
const withoutTimings = { checks: { bundlerTimings: false } };

export default defineConfig({
  // The host serves the bundle under a path of its own choosing.
  base: './',
  // The configuration of a phone's build. The demo backend writes its own into the page.
  envPrefix: ['APP_ENV', 'API_BASE_URL', 'ALIPAY_', 'MERCHANT_EMAIL_DOMAIN', 'OFFICIAL_HOSTS'],
  plugins: [react(), appHeadForLab, licenses, pieces, packages.app],
  worker: { format: 'es', plugins: () => [packages.worker], rolldownOptions: withoutTimings },
  build: {
    outDir: 'dist/app',
    emptyOutDir: true,
    target: 'chrome109',
    rolldownOptions: withoutTimings,
    modulePreload: {
      polyfill: false,
      // Vite leaves out a piece's own file where it is the only one.
      resolveDependencies: (file, others, { hostType }) =>
        hostType === 'js' ? [...new Set([file, ...others])] : others,
    },
    // The page's policy lets pictures come from data addresses, fonts not.
    assetsInlineLimit: (file) => (/\.(woff2?|ttf|mp3)$/.test(file) ? false : undefined),
  },
});
