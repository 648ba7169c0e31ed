/*
 * Asks the person for one order, service or coupon template by pushing a sheet, and returns what
 * `push` gives for it. The picker inside takes its route and closes it with the whole chosen
 * object, which is how the choice gets back to the caller. The type given to `push` and the one
 * given to `useRoute` have to agree for each picker. The choices come in as arguments, and nothing
 * is loaded or sent to the chat here.
 */
import type {
  ConversationSharedOrderModel,
  ConversationSharedServiceItemModel,
} from '#api/conversations-models.ts';
import { canIssue, type IssuableCouponTemplateModel } from '#api/customer-coupons-models.ts';
import { type Navigator, useRoute } from '#runtime/navigation/index.ts';
import { CorvaneChatPickerFrame } from '#shared/ui/chat/corvane-chat-picker-frame.tsx';
import {
  CorvaneChatOrderPickerItem,
  CorvaneChatShareItem,
} from '#shared/ui/chat/corvane-chat-share-item.tsx';
import { IssuableCouponCard } from './issuable-coupon-card.tsx';

/** Lets somebody choose an order that both sides of the chat know. */
export const pickOrder = (navigator: Navigator, orders: readonly ConversationSharedOrderModel[]) =>
  navigator.push<ConversationSharedOrderModel>(<OrderPicker orders={orders} />, {
    kind: 'sheet',
    name: 'chatOrderPicker',
  });

/**
 * `toISOString` throws a `RangeError` on an invalid date, so each order must come with a valid
 * start of its appointment.
 */
function OrderPicker({ orders }: { orders: readonly ConversationSharedOrderModel[] }) {
  // Has to be called inside the pushed sheet: closing this route is what hands over the order.
  const route = useRoute<ConversationSharedOrderModel>();
  return (
    <CorvaneChatPickerFrame
      title="选择订单"
      items={orders}
      itemKey={({ orderId }) => orderId}
      itemBuilder={(order) => (
        <CorvaneChatOrderPickerItem
          orderNo={order.orderNo}
          coverImageUrl={order.serviceCoverImageUrl}
          serviceName={order.serviceName}
          status={order.status}
          paidTotalCents={order.paidTotalCents}
          appointmentStartAt={order.appointmentStartAt.toISOString()}
          onSend={() => route.close(order)}
          sendTestId={`sendOrder:${order.orderId}`}
        />
      )}
    />
  );
}

/** Lets a technician choose a service to recommend. */
export const pickServiceItem = (
  navigator: Navigator,
  services: readonly ConversationSharedServiceItemModel[],
) =>
  navigator.push<ConversationSharedServiceItemModel>(<ServiceItemPicker services={services} />, {
    kind: 'sheet',
    name: 'chatServicePicker',
  });

/**
 * Closes with the full service and not just its id, so the caller needs no second lookup.
 */
function ServiceItemPicker({ services }: { services: readonly ConversationSharedServiceItemModel[] }) {
  const route = useRoute<ConversationSharedServiceItemModel>();
  return (
    <CorvaneChatPickerFrame
      title="选择服务项目"
      items={services}
      itemKey={({ serviceItemId }) => serviceItemId}
      itemBuilder={(service) => (
        <CorvaneChatShareItem
          imageUrl={service.coverImageUrl}
          imageSize={64}
          title={service.name}
          subtitle={service.subtitle}
          meta={`${service.durationMinutes}分钟`}
          priceCents={service.priceCents}
          onSend={() => route.close(service)}
          sendTestId={`sendService:${service.serviceItemId}`}
        />
      )}
    />
  );
}

/** Lets a technician choose a coupon for the customer of the chat. */
export const pickCouponTemplate = (navigator: Navigator, templates: readonly IssuableCouponTemplateModel[]) =>
  navigator.push<IssuableCouponTemplateModel>(<CouponTemplatePicker templates={templates} />, {
    kind: 'sheet',
    name: 'chatCouponPicker',
  });

/**
 * Choosing a template closes the sheet but doesn't issue the coupon. A spent one stays visible for
 * information; its card has no send button, so it can't be the result.
 */
function CouponTemplatePicker({ templates }: { templates: readonly IssuableCouponTemplateModel[] }) {
  const route = useRoute<IssuableCouponTemplateModel>();
  // The exact opposite of `canIssue`, so each template lands in one of the two groups and none is
  // lost or doubled. Both keep their order: of A (spent), B, C (spent) and D the list shows B, D,
  // A, C. `filter` also passes the index to `canIssue`, which would matter if that function ever
  // took a second parameter.
  const isSpent = (template: IssuableCouponTemplateModel) => !canIssue(template);
  return (
    <CorvaneChatPickerFrame
      title="优惠券"
      subtitle="领券后仅限预约你的服务"
      hasCards
      items={[...templates.filter(canIssue), ...templates.filter(isSpent)]}
      itemKey={({ id }) => id}
      itemBuilder={(template) => (
        <IssuableCouponCard template={template} onSend={() => route.close(template)} />
      )}
    />
  );
}
