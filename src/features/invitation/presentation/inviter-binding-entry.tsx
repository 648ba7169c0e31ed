/*
 * Shows the state of the binding in a cell and, when tapped, opens the page where an inviter can
 * be bound. It marks the binding as outdated first, then waits for the opened page's result and
 * reports a success.
 */
import { useNavigator, useStillHere } from '#runtime/navigation/index.ts';
import { useContainer, useValue } from '#runtime/providers/index.ts';
import { CorvaneDisclosureCell } from '#shared/ui/cells/corvane-disclosure-cell.tsx';
import { CorvaneToast } from '#shared/ui/toast/corvane-toast.ts';
import { inviterBindingProvider } from '../application/customer-invitation.ts';
import { openInviterBinding } from '../routes.ts';

/** Shows who invited the customer, and opens the page where they can enter it. */
export function InviterBindingEntry() {
  const container = useContainer();
  const navigator = useNavigator();
  const isStillHere = useStillHere();
  const binding = useValue(inviterBindingProvider);
  const open = async () => {
    container.invalidate(inviterBindingProvider);
    const isBound = await openInviterBinding(navigator);
    // The wait can be long and the customer may have gone elsewhere meanwhile, so the message
    // depends on both the result and the place.
    if (isBound && isStillHere()) CorvaneToast.success('邀请人已绑定');
  };
  return (
    <CorvaneDisclosureCell
      title={binding.value?.eligibility === 'alreadyBound' ? '邀请关系' : '绑定邀请人'}
      value={binding.match({
        // An inviter with a missing or blank name still shows as bound. Of the rest, `canBind`
        // alone means that there is something to do.
        value: ({ eligibility, displayName }) => {
          if (eligibility === 'alreadyBound') return displayName?.trim() || '已绑定';
          return eligibility === 'canBind' ? '未绑定' : '不可绑定';
        },
        error: () => '点击查看',
        loading: () => '加载中',
      })}
      onTap={() => void open()}
      testId="profileInviterBindingEntry"
    />
  );
}
