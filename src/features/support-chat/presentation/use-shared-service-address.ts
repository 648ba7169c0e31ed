import { useEffect, useEffectEvent, useRef } from 'react';
import { customerAddressesProvider } from '#features/address/providers.ts';
import { homeSelectedServiceAddressProvider } from '#features/service-location/providers.ts';
import { useIsTop } from '#runtime/navigation/index.ts';
import { useValue } from '#runtime/providers/index.ts';
import { supportNewsProvider } from '../application/support-chat.ts';
import {
  type SupportChatSnapshot,
  supportChatRepositoryProvider,
} from '../domain/support-chat-repository.ts';

/** Closer than this, two points are the same place. */
const sameDegrees = 1e-6;

/** Tells the staff where the customer wants to be visited, so that nobody has to ask. It shows in no message. */
export function useSharedServiceAddress(
  conversationId: string,
  { conversation, pending }: SupportChatSnapshot,
) {
  const isTop = useIsTop();
  const repository = useValue(supportChatRepositoryProvider);
  const isUpToDate = useValue(supportNewsProvider, (news) => news.isUpToDate);
  const selectedId = useValue(homeSelectedServiceAddressProvider, (address) => address?.id);
  const address = useValue(customerAddressesProvider, ({ value }) =>
    value?.find(({ id }) => id === selectedId),
  );
  const lastShared = useRef<string>(undefined);

  const share = useEffectEvent(async () => {
    const name = address?.mapAddress.trim();
    const earlier = pending.filter(({ location }) => location?.automatic);
    const isSharing = earlier.some(({ failure }) => failure === undefined);
    if (!isTop || !isUpToDate || isSharing || !address?.locationReady || !name) return;
    const { id, latitude, longitude } = address;
    if (latitude === undefined || longitude === undefined) return;
    const key = [id, name, latitude, longitude].join(':');
    if (lastShared.current === key) return;
    lastShared.current = key;
    // This one takes the place of what couldn't be shared.
    for (const { clientMessageId } of earlier) await repository.discard(clientMessageId);
    const known = conversation.location;
    const isKnown =
      known?.name === name &&
      Math.abs(known.latitude - latitude) < sameDegrees &&
      Math.abs(known.longitude - longitude) < sameDegrees;
    const location = { name, latitude, longitude, automatic: true };
    if (!isKnown) await repository.send(conversationId, { location });
  });
  // biome-ignore lint/correctness/useExhaustiveDependencies: what any of them changes may let it be shared
  useEffect(() => void share().catch(() => undefined), [isTop, isUpToDate, address, pending, conversation]);
}
