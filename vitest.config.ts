import { defineConfig } from 'vitest/config';

export default defineConfig({
  test: {
    include: ['{src,demo,scripts}/**/*.test.{ts,tsx}'],
    environment: 'node',
    // A busy machine may hold up a test for seconds.
    testTimeout: 30_000,
  },
});
