/*
 * Makes the chat callback depend on three things: the chat page is available, consultation is
 * enabled and the technician has an id. Failures while opening go to `showOrderFailure`.
 */
import type { FulfillmentOrderModel } from '#api/fulfillment-order-models.ts';
import { consultationEnabledProvider } from '#features/client-features/providers.ts';
import { useNavigator } from '#runtime/navigation/index.ts';
import { useValue } from '#runtime/providers/index.ts';
import { useLaterPage } from '#shared/application/feature-slots.ts';
import { useAction } from '#shared/ui/buttons/use-action.ts';
import { showOrderFailure } from './order-failure.ts';

/** Opens the chat with an order's technician; nothing where there is none to be had. */
export function useOrderChat({ worker: { id } }: FulfillmentOrderModel) {
  const navigator = useNavigator();
  const openChat = useLaterPage('chat');
  const isEnabled = useValue(consultationEnabledProvider);
  const chat = useAction(async () => id && openChat?.(navigator, id), showOrderFailure);
  // Only the result depends on the conditions; the hooks above run in every case, as React
  // requires.
  return openChat && isEnabled && id ? () => void chat.run() : undefined;
}
