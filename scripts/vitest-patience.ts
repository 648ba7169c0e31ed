import { vi } from 'vitest';

const { waitFor } = vi;

/**
 * Vitest looks 20 times a second, which adds up to half of the time that some tests take. And it gives up after a second,
 * which a busy machine may take for anything. It has no setting for either.
 */
vi.waitFor = (check, options) => waitFor(check, options ?? { timeout: 20_000, interval: 5 });
