import type { Deferred } from '#api/deferred-endpoint.ts';
import type { ReceivingOptionsApi } from '#api/receiving-options-api.ts';
import { asyncProvider, port } from '#runtime/providers/index.ts';

/** What the platform's payment provider offers whoever wants to receive money. */
export type ReceivingIndustryRepository = Deferred<ReceivingOptionsApi>;

export const receivingIndustryRepositoryProvider = port<ReceivingIndustryRepository>(
  'ReceivingIndustryRepository',
);

/** The names of the banks that money can be paid out to. */
export const receivingBanksProvider = asyncProvider(
  'receivingBanks',
  (ref) => ref.read(receivingIndustryRepositoryProvider).listBankOptions(),
  { retry: false },
);
