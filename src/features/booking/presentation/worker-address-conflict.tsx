/*
 * Asks the customer to give up either the address or the technician when the two don't go
 * together. The dialog only reports the answer: each button closes its route with a choice, which
 * settles the promise returned by the push. Changing the booking is left to the caller.
 */
import type { CustomerAddressModel } from '#api/customer-addresses-models.ts';
import type { CustomerWorkerModel } from '#api/customer-workers-models.ts';
import { addressTitle } from '#features/address/domain/address-texts.ts';
import { type Navigator, useRoute } from '#runtime/navigation/index.ts';
import { unbrokenAddress } from '#shared/format/addresses.ts';
import { CorvaneButton } from '#shared/ui/buttons/corvane-button.tsx';
import { CorvaneDialog } from '#shared/ui/dialogs/corvane-dialog.tsx';

/**
 * What the buttons answer with. Callers also have to handle no answer at all, and then leave the
 * booking as it is.
 */
type WorkerAddressConflictChoice = 'reselectAddress' | 'replaceWorker';

interface WorkerAddressConflictProps {
  worker: CustomerWorkerModel;
  address: CustomerAddressModel;
}

/** Shown where the technician doesn't come to the address: asks which of them to change. */
export const showWorkerAddressConflict = (
  navigator: Navigator,
  worker: CustomerWorkerModel,
  address: CustomerAddressModel,
) =>
  navigator.push<WorkerAddressConflictChoice>(<WorkerAddressConflict worker={worker} address={address} />, {
    kind: 'dialog',
    name: 'workerAddressConflict',
    dismissible: false,
  });

function WorkerAddressConflict({ worker, address }: WorkerAddressConflictProps) {
  // Typed with the same choice as the push, so that `close` accepts only answers the caller knows
  // how to handle.
  const route = useRoute<WorkerAddressConflictChoice>();
  return (
    <CorvaneDialog
      title="该服务技师暂不服务此地址"
      actions={
        <>
          <CorvaneButton
            type="tonal"
            size="large"
            label="重选地址"
            onPressed={() => route.close('reselectAddress')}
          />
          <CorvaneButton size="large" label="更换技师" onPressed={() => route.close('replaceWorker')} />
        </>
      }
    >
      {`服务技师「${worker.displayName}」的服务范围暂未覆盖「${unbrokenAddress(addressTitle(address))}」。你可以重新选择地址或更换其他服务技师。`}
    </CorvaneDialog>
  );
}
