import { readdirSync, readFileSync } from 'node:fs';
import { resolve } from 'node:path';
import react from '@vitejs/plugin-react';
import { defineConfig, type Plugin } from 'vite';

const here = import.meta.dirname;

/** Pages of the lab run under the same policy and configuration as the app: they take over its meta elements. */
const appHeadForLab: Plugin = {
  name: 'app-head-for-lab',
  transformIndexHtml: {
    order: 'pre',
    handler(html, { path }) {
      if (path === '/index.html') return html;
      const metas = readFileSync(resolve(here, 'index.html'), 'utf8').match(/<(meta|link) .*>/g) ?? [];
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
    define: {
      'import.meta.env.APP_ENV': JSON.stringify(process.env.APP_ENV ?? 'development'),
      'import.meta.env.API_BASE_URL': JSON.stringify(process.env.API_BASE_URL ?? ''),
    },
    plugins: [react(), appHeadForLab],
    worker: { format: 'es' },
    build: {
      outDir: resolve(here, lab ? 'dist/lab' : 'dist/app'),
      emptyOutDir: true,
      target: 'chrome109',
      rollupOptions: { input: lab ? labPages() : resolve(here, 'index.html') },
    },
  };
});
