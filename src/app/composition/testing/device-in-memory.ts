import { vi } from 'vitest';

/* A device that keeps everything in memory, for the real app. To be imported before anything else. */

vi.stubGlobal('caches', { delete: async () => true });
vi.mock('#platform/secure-storage/index.ts', async (original) => {
  const module = await original<typeof import('#platform/secure-storage/index.ts')>();
  return { ...module, secureStorage: module.memorySecureStorage() };
});
vi.mock('#platform/files/index.ts', async (original) => {
  const module = await original<typeof import('#platform/files/index.ts')>();
  return { ...module, files: module.memoryFiles() };
});
vi.mock('#core/media/image-encoder.ts', async (original) => ({
  ...(await original<typeof import('#core/media/image-encoder.ts')>()),
  openImageEncoder: () => ({
    encode: async () => ({ bytes: new Uint8Array([1]), width: 1, height: 1 }),
    close() {},
  }),
}));
vi.mock('#platform/database/index.ts', async (original) => {
  const module = await original<typeof import('#platform/database/index.ts')>();
  return { ...module, openDatabase: module.openMemoryDatabase };
});
