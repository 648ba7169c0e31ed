import { expect, test, vi } from 'vitest';
import { memorySecureStorage } from '#platform/secure-storage/index.ts';
import { SecureAccountCancellationReceiptStore } from './secure-account-cancellation-receipt-store.ts';

test('there is one token at a time, also when two ask for the first one at once', async () => {
  const storage = memorySecureStorage();
  const receipts = new SecureAccountCancellationReceiptStore(storage);
  const [first, second] = await Promise.all([receipts.getOrCreate(), receipts.getOrCreate()]);
  expect(first).toMatch(/^[\w-]{43}$/);
  expect(second).toBe(first);
  expect(await new SecureAccountCancellationReceiptStore(storage).read()).toBe(first);

  await receipts.clear();
  expect(await receipts.read()).toBeUndefined();
  expect(await receipts.getOrCreate()).not.toBe(first);
});

test('a token that was not stored is not handed out', async () => {
  const storage = memorySecureStorage();
  const receipts = new SecureAccountCancellationReceiptStore(storage);
  vi.spyOn(storage, 'write').mockRejectedValueOnce(new Error('disk full'));
  await expect(receipts.getOrCreate()).rejects.toThrow('disk full');
});
