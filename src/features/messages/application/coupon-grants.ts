import { ApiException } from '#api/client/errors.ts';
import { customerCouponRepositoryProvider } from '#api/endpoints.ts';
import type { JsonObject } from '#api/json/index.ts';
import { myCustomerCouponsProvider } from '#features/coupon/providers.ts';
import { lookupTable } from '#runtime/lookup-table.ts';
import { command, Notifier, notifier, type Providers } from '#runtime/providers/index.ts';
import { chatPayloadText } from '#shared/format/chat-payload.ts';

/** Takes a coupon that a technician has offered in a chat. */
export const couponGrantClaim = command('couponGrantClaim', {
  send: (ref, grantId: string) => ref.read(customerCouponRepositoryProvider).claimGrant(grantId),
  by: (grantId: string) => grantId,
  find: 'again',
  tellsElsewhere: '优惠券可能未领取，请返回查看',
  renew: (ref) => ref.invalidate(myCustomerCouponsProvider),
});

/** What became of grants, for the time until their messages say it themselves. */
class KnownGrants extends Notifier<ReadonlyMap<string, JsonObject>> {
  build(): ReadonlyMap<string, JsonObject> {
    return new Map();
  }

  note(grantId: string, facts: JsonObject) {
    this.state = new Map(this.state).set(grantId, facts);
  }
}

export const knownGrantsProvider = notifier('knownGrants', () => new KnownGrants(), {
  keep: 'untilSignOut',
});

const refusals = lookupTable({
  COUPON_GRANT_EXPIRED: 'EXPIRED',
  COUPON_GRANT_CANCELLED: 'CANCELLED',
  COUPON_TEMPLATE_INACTIVE: 'TEMPLATE_INACTIVE',
});

/** The grant's message shows the outcome at once, a refusal too. */
export async function claimCouponGrant(providers: Providers, grantId: string): Promise<void> {
  const known = providers.notifier(knownGrantsProvider);
  try {
    const { couponId } = await couponGrantClaim(providers, grantId);
    known.note(grantId, { status: 'CLAIMED', couponId });
  } catch (error) {
    const status = error instanceof ApiException ? refusals[error.error.code] : undefined;
    if (status) known.note(grantId, { status });
    throw error;
  }
}

/** The grant as it is now. Once the backend has another status than the first one, that counts. */
export function currentGrant(payload: JsonObject, known: ReadonlyMap<string, JsonObject>): JsonObject {
  const facts = known.get(chatPayloadText(payload, 'grantId') ?? '');
  if (!facts || chatPayloadText(payload, 'status') !== 'PENDING_CLAIM') return payload;
  // Days that are counted from the claim end later than the offer did.
  const ending = payload.validDaysAfterReceipt === undefined ? {} : { validUntil: null };
  return { ...payload, ...ending, ...facts };
}
