import { defineConfig } from 'vitest/config';

export default defineConfig({
  test: {
    include: ['{src,demo}/**/*.test.{ts,tsx}'],
    environment: 'node',
    // A busy machine may hold up a test for seconds. What `vi.waitFor` waits for, the set-up file says.
    testTimeout: 30_000,
    expect: { poll: { timeout: 20_000 } },
    setupFiles: 'scripts/vitest-patience.ts',
    // Tests play outages, of which the app logs a lot. `--silent=false` shows that of passing tests, too.
    silent: 'passed-only',
  },
});
