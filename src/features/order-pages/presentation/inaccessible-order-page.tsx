/*
 * Replaces the order's details with a fixed message whose only action closes the current route; it
 * offers no retry, and it takes no props because nothing about the order is shown.
 */
import { useRoute } from '#runtime/navigation/index.ts';
import { CorvaneAppBar } from '#shared/ui/bars/corvane-app-bar.tsx';
import { CorvanePage } from '#shared/ui/bars/corvane-page.tsx';
import { CorvaneErrorState } from '#shared/ui/states/corvane-error-state.tsx';

/** Stands where an order was that the account can't see any more. */
export function InaccessibleOrderPage() {
  const route = useRoute();
  return (
    <CorvanePage appBar={<CorvaneAppBar title="订单详情" />}>
      <CorvaneErrorState
        title="该订单已不可访问"
        message="请返回订单列表重新查看"
        actionLabel="返回"
        actionIcon="back"
        onAction={() => route.close()}
      />
    </CorvanePage>
  );
}
