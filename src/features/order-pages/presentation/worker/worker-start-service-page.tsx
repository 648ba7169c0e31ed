/*
 * Offers the ways on from the customer's door: entering the service code, starting without it,
 * cancelling, or dealing with a customer who can't be reached. What is shown depends on whether
 * the order needs a code and whether an incident about an unreachable customer is active; an
 * active one hides everything but its own continuation. The code goes out through a visit step,
 * while the incident is looked up afresh before the technician is sent to its page. Both share one
 * busy state, so that two of these ways can't be set off at once.
 */
import { useState } from 'react';
import type { FulfillmentOrderModel } from '#api/fulfillment-order-models.ts';
import { serviceIncidentIsActive } from '#features/orders/domain/fulfilment-rules.ts';
import {
  latestWorkerOrderProvider,
  startService,
  startWaiting,
  stepElsewhere,
  workerOrderChanges,
  workerServiceIncidentProvider,
} from '#features/orders/providers.ts';
import { type Navigator, useRoute } from '#runtime/navigation/index.ts';
import { useProviders, useValue } from '#runtime/providers/index.ts';
import { CorvaneAppBar } from '#shared/ui/bars/corvane-app-bar.tsx';
import { CorvanePage } from '#shared/ui/bars/corvane-page.tsx';
import { useAction } from '#shared/ui/buttons/use-action.ts';
import { CorvaneDisclosureCell } from '#shared/ui/cells/corvane-disclosure-cell.tsx';
import { showCorvaneConfirmDialog } from '#shared/ui/dialogs/show-corvane-confirm-dialog.tsx';
import orderPageStyles from '#shared/ui/orders/order-page.module.css';
import { CorvaneCircularProgress } from '#shared/ui/states/corvane-circular-progress.tsx';
import { CorvaneDividedRows } from '#shared/ui/surfaces/corvane-divided-rows.tsx';
import { CorvaneSurfaceCard } from '#shared/ui/surfaces/corvane-surface-card.tsx';
import { CorvaneToast } from '#shared/ui/toast/corvane-toast.ts';
import {
  openWorkerCustomerUnreachable,
  openWorkerServiceDispute,
  openWorkerStartException,
} from '../../routes.ts';
import { FlowHeading } from './flow-heading.tsx';
import { ServiceCodeInput } from './service-code-input.tsx';
import { useVisitStep } from './use-visit-step.ts';
import { showWorkerOrderFailure } from './worker-order-failure.ts';
import styles from './worker-start-service-page.module.css';

/** Where a service begins with the customer's code, or where the technician turns when it can't. */
export function WorkerStartServicePage({ order }: { order: FulfillmentOrderModel }) {
  const route = useRoute();
  const { requireServiceStartCode: needsCode } = order;
  const isSending = useValue(workerOrderChanges({ orderId: order.id })) !== undefined;
  // Taken from the latest copy of the order, not from the `order` that the page was opened with:
  // an incident may begin or end while this page stays open.
  const { activeServiceIncidentStatus } = useValue(latestWorkerOrderProvider(order));
  const hasIncident = serviceIncidentIsActive(activeServiceIncidentStatus);
  const unreachable = useCustomerUnreachable(order);
  const start = useStartWithCode(order);
  // Covers a change being sent as well as the incident lookup, which runs before there is any
  // change to see.
  const isBusy = isSending || unreachable.isBusy;

  // Handed to the exception and dispute pages as `onTaken`. Once the step is taken there, this
  // page has nothing left to offer and closes too.
  const close = () => route.close();
  // Undefined instead of a handler that does nothing, so a row gets no tap action at all while
  // busy.
  const whenIdle = (action: () => void) => (isBusy ? undefined : action);
  // An active incident outranks the code: with both, the title is about the incident and the code
  // field stays hidden. Without an incident, an order that needs no code gets the title for
  // on-site problems, as nothing can be started here.
  const title = hasIncident ? '客户失联处理' : needsCode ? '开始服务' : '现场异常';
  return (
    <CorvanePage appBar={<CorvaneAppBar title={title} />} className={orderPageStyles.sections}>
      {hasIncident && (
        <CorvaneSurfaceCard padding="24px 16px">
          <FlowHeading
            centered
            title="客户失联处理中"
            text={
              needsCode
                ? '请先继续处理当前客户失联记录；客户恢复联系后，可返回验证服务码。'
                : '请先处理当前客户失联记录。客户恢复联系后，可返回订单开始服务。'
            }
          />
        </CorvaneSurfaceCard>
      )}
      {!hasIncident && needsCode && (
        <CorvaneSurfaceCard padding="24px 16px">
          <FlowHeading centered title="确认服务码" text="请向客户获取4位服务码，验证通过后开始服务计时。" />
          <div className={styles.code}>
            <ServiceCodeInput
              code={start.code}
              onChanged={start.change}
              onSubmitted={start.submit}
              enabled={!isBusy}
            />
            {isSending && (
              <div aria-live="polite">
                <CorvaneCircularProgress size={20} label="正在验证服务码" />
              </div>
            )}
          </div>
        </CorvaneSurfaceCard>
      )}
      <CorvaneSurfaceCard>
        <CorvaneDividedRows>
          {!hasIncident && needsCode && (
            <CorvaneDisclosureCell
              title="客户无法获取服务码"
              onTap={whenIdle(() => void openWorkerStartException(route, order, close))}
            />
          )}
          {!hasIncident && (
            <CorvaneDisclosureCell
              title="取消订单（客户/技师）"
              onTap={whenIdle(() => void openWorkerServiceDispute(route, order, close))}
            />
          )}
          <CorvaneDisclosureCell
            title={hasIncident ? '继续失联处理' : '联系不上客户'}
            onTap={whenIdle(unreachable.run)}
          />
        </CorvaneDividedRows>
      </CorvaneSurfaceCard>
    </CorvanePage>
  );
}

/** The fourth digit sends the code by itself. */
function useStartWithCode(order: FulfillmentOrderModel) {
  const providers = useProviders();
  const [code, setCode] = useState('');
  // A failure empties the field. Otherwise four digits would remain in it, and the technician
  // would have to delete some before typing could send a code again.
  const sending = useVisitStep(
    (serviceCode: string) => ({
      send: () => startService(providers, { orderId: order.id, start: { serviceCode } }),
      doneText: '服务已开始',
    }),
    { onFailure: () => setCode('') },
  );
  // Takes the code as an argument because `change` calls it right after `setCode`, when the state
  // of this render still has the previous text. After typing 1, 2, 3, 4 the state reads "123"
  // here, while the argument is "1234".
  const submit = (code: string) => {
    // Length alone isn't enough: "12a4" has four characters, reaches this line from `change`, and
    // gets the message instead of being sent.
    if (/^\d{4}$/.test(code)) void sending.run(code);
    else CorvaneToast.show('请输入客户提供的4位服务码');
  };
  return {
    code,
    change(next: string) {
      setCode(next);
      if (next.length === 4) submit(next);
    },
    // For an explicit submission from the field. It uses the state, which has caught up by then,
    // and explains what is missing if the code is too short.
    submit: () => submit(code),
  };
}

/** Begins the wait for a customer whom nobody can reach, or takes up the one that runs. */
function useCustomerUnreachable(order: FulfillmentOrderModel) {
  const route = useRoute();
  const providers = useProviders();
  // Failures of the lookup, of starting the wait and of opening the page all end up in
  // `showWorkerOrderFailure`.
  return useAction(
    async () => {
      // Refreshed instead of read from what is held, because the answer decides between starting a
      // new wait and resuming one. If this throws, no question is asked and nothing is started.
      const known = await providers.refresh(workerServiceIncidentProvider(order.id));
      // No incident, or one that was rejected or cancelled, calls for a new wait. Any other status
      // counts as running and is taken up as it is, without a question.
      const hasEnded = !known || ['REJECTED', 'CANCELLED'].includes(known.status);
      // Declining leaves everything untouched, since the wait starts on the next line at the
      // earliest.
      if (hasEnded && !(await confirmWait(route))) return;
      const incident = hasEnded ? await startWaiting(providers, { orderId: order.id }) : known;
      // Both branches lead here with an incident in hand, so the page opens with the new or the
      // known one and needn't tell them apart.
      await openWorkerCustomerUnreachable(route, order.id, incident);
    },
    showWorkerOrderFailure,
    // The wait hasn't begun either if what is read first fails.
    stepElsewhere,
  );
}

/**
 * Asked before a new wait alone, because starting obliges the technician to stay near the address.
 */
const confirmWait = (navigator: Navigator) =>
  showCorvaneConfirmDialog(navigator, '开始等待', '开始现场等待？', {
    message: '开始后需要留在服务地址附近，按平台要求联系客户并完成等待，之后才能提交图片、位置和情况说明。',
  });
