import { readdirSync } from 'node:fs';
import react from '@vitejs/plugin-react';
import { defineConfig } from 'vite';

// `--mode lab` builds the pages of lab/: they show single pieces to people and to browser tests and never ship.
export default defineConfig(({ mode }) => {
  const lab = mode === 'lab';
  return {
    // The host serves the bundle under a path of its own choosing.
    base: './',
    plugins: [react()],
    worker: { format: 'es' },
    build: {
      outDir: lab ? 'dist/lab' : 'dist/app',
      emptyOutDir: true,
      target: 'chrome109',
      rollupOptions: {
        input: lab
          ? readdirSync('lab')
              .filter((file) => file.endsWith('.html'))
              .map((file) => `lab/${file}`)
          : 'index.html',
      },
    },
  };
});
