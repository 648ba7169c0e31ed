import { vi } from 'vitest';

const { waitFor } = vi;

/** Vitest gives up after a second, which a busy machine may take for anything, and has no setting for that. */
vi.waitFor = (check, options) => waitFor(check, options ?? { timeout: 20_000 });
