import { useEffect, useEffectEvent, useRef } from 'react';
import { customerAddressesProvider } from '#features/address/providers.ts';
import { homeSelectedServiceAddressProvider } from '#features/service-location/providers.ts';
import { useIsTop } from '#runtime/navigation/index.ts';
import { useValue } from '#runtime/providers/index.ts';
import type { SupportChatSnapshot, SupportDraft } from '../domain/support-chat-repository.ts';

/** Closer than this, two points are the same place. */
const sameDegrees = 1e-6;

/** Tells the staff where the customer wants to be visited, so that nobody has to ask. It shows in no message. */
export function useSharedServiceAddress(
  { conversation, pending }: SupportChatSnapshot,
  send: (draft: SupportDraft) => Promise<unknown>,
) {
  const isTop = useIsTop();
  const selectedId = useValue(homeSelectedServiceAddressProvider, (address) => address?.id);
  const address = useValue(customerAddressesProvider, ({ value }) =>
    value?.find(({ id }) => id === selectedId),
  );
  const lastShared = useRef<string>(undefined);

  const share = useEffectEvent(async () => {
    const name = address?.mapAddress.trim();
    if (!isTop || !address?.locationReady || !name || pending.length > 0) return;
    const { id, latitude, longitude } = address;
    if (latitude === undefined || longitude === undefined) return;
    const key = [id, name, latitude, longitude].join(':');
    if (lastShared.current === key) return;
    lastShared.current = key;
    const known = conversation.location;
    const isKnown =
      known?.name === name &&
      Math.abs(known.latitude - latitude) < sameDegrees &&
      Math.abs(known.longitude - longitude) < sameDegrees;
    if (!isKnown) await send({ location: { name, latitude, longitude, automatic: true } });
  });
  // biome-ignore lint/correctness/useExhaustiveDependencies: what any of them changes may let it be shared
  useEffect(() => void share().catch(() => undefined), [isTop, address, pending, conversation]);
}
