import { useState } from 'react';
import { CorvaneOrderFilterBar } from '#features/order-pages/presentation/corvane-order-filter-bar.tsx';
import { CorvaneOrderTimelineCard } from '#features/order-pages/presentation/corvane-order-timeline-card.tsx';
import { CustomerWorkerLiveLocationMap } from '#features/order-pages/views.ts';
import { CorvaneButton } from '#shared/ui/buttons/corvane-button.tsx';
import { CorvaneOrderCard } from '#shared/ui/orders/corvane-order-card.tsx';
import {
  CorvaneOrderAmountDivider,
  CorvaneOrderDetailGroup,
  CorvaneOrderDetailRow,
  CorvaneOrderMoneyRow,
} from '#shared/ui/orders/corvane-order-detail.tsx';
import { CorvaneOrderStatusPanel } from '#shared/ui/orders/corvane-order-status-panel.tsx';
import { CorvaneTabPages } from '#shared/ui/tabs/corvane-tab-pages.tsx';
import { useTabController } from '#shared/ui/tabs/tab-controller.ts';
import { CorvaneCountdownTimer } from '#shared/ui/timers/corvane-countdown-timer.tsx';
import { CorvaneElapsedTimer } from '#shared/ui/timers/corvane-elapsed-timer.tsx';
import { type KitSection, Sample, useOutcome } from './kit-page.tsx';

const order = {
  serviceName: '肩颈舒缓',
  quantity: 2,
  appointmentText: '3月7日 09:05 · 120分钟',
  addressText: '文三路 259 号昌地火炬大厦 2 幢 1203 室',
  amountLabel: '实付金额',
  amountCents: 12850,
};

function OrderPieces() {
  const tabs = useTabController();
  const [now] = useState(Date.now);
  const [outcome, show] = useOutcome();
  const open = () => show('order');
  return (
    <>
      <Sample name="CorvaneOrderFilterBar, over its pages" bare>
        <CorvaneOrderFilterBar
          tabs={tabs}
          options={[
            { label: '全部' },
            { label: '待付款', count: 1 },
            { label: '待接单', count: 120 },
            { label: '进行中', count: 2 },
            { label: '已完成' },
            { label: '已取消' },
            { label: '售后', count: 3 },
          ]}
        />
        <div style={{ height: 48 }}>
          <CorvaneTabPages
            tabs={tabs}
            pages={['全部', '待付款', '待接单', '进行中', '已完成', '已取消', '售后']}
          />
        </div>
      </Sample>
      <Sample
        name="CorvaneOrderCard: to be paid, on the way, in an after-sale, as its technician sees it"
        bare
      >
        <div style={{ display: 'grid', gridTemplateColumns: 'minmax(0, 1fr)', gap: 12 }}>
          <CorvaneOrderCard
            {...order}
            party={{ name: '林知夏', onTap: () => show('technician') }}
            statusLabel="待付款"
            statusTone="warning"
            statusTrailing={
              <CorvaneCountdownTimer deadline={new Date(now + 899_000)} semanticLabel="支付剩余" />
            }
            amountLabel="待付金额"
            onTap={open}
            actions={[
              <CorvaneButton key="cancel" size="small" type="outlined" destructive label="取消订单" />,
              <CorvaneButton key="pay" size="small" label="去支付" onPressed={() => show('pay')} />,
            ]}
          />
          <CorvaneOrderCard
            {...order}
            party={{ name: '名字特别特别长的一位从业多年的技师', onTap: () => show('technician') }}
            statusLabel="技师出发中"
            statusTone="info"
            statusTrailing={<CorvaneElapsedTimer startedAt={new Date(now - 3_700_000)} />}
            liveLocation={
              <CustomerWorkerLiveLocationMap
                location={{
                  latitude: 30.28,
                  longitude: 120.12,
                  acquiredAt: new Date(now - 130_000),
                }}
                destination={{ latitude: 30.27, longitude: 120.13 }}
              />
            }
            onTap={open}
          />
          <CorvaneOrderCard
            {...order}
            party={{ name: '林知夏' }}
            statusLabel="退款成功"
            statusTone="info"
            afterSaleSummary={{ icon: 'success', label: '退款成功', tone: 'info', amountCents: 1250 }}
            onAfterSaleTap={() => show('after-sale')}
            onTap={open}
          />
          <CorvaneOrderCard {...order} party={{ name: '陈女士' }} statusLabel="待接单" statusTone="warning" />
        </div>
        {outcome}
      </Sample>
      <Sample name="CorvaneOrderStatusPanel" bare>
        <CorvaneOrderStatusPanel
          title="服务中"
          icon="timer"
          tone="info"
          hint="服务正在进行中，计时以技师确认开始为准。"
          busy
          timer={<CorvaneCountdownTimer deadline={new Date(now + 3_600_000)} prefix="服务倒计时" />}
          onRefundDestination={() => show('refund')}
        />
      </Sample>
      <Sample name="CorvaneOrderDetailGroup and its rows" bare>
        <CorvaneOrderDetailGroup title="订单信息">
          <CorvaneOrderDetailRow label="服务项目" value="肩颈舒缓 ×2" />
          <CorvaneOrderDetailRow
            label="订单编号"
            value="LX20270131001"
            actionIcon="copy"
            semanticLabel="复制订单号"
            onTap={() => show('copy')}
          />
          <CorvaneOrderDetailRow label="服务地址" value={order.addressText} />
          <CorvaneOrderAmountDivider />
          <CorvaneOrderMoneyRow label="服务费" amountCents={11650} />
          <CorvaneOrderMoneyRow label="订单总额" amountCents={12850} emphasized />
        </CorvaneOrderDetailGroup>
      </Sample>
      <Sample name="CorvaneOrderTimelineCard" bare>
        <CorvaneOrderTimelineCard
          entries={[
            { title: '服务开始', time: '2027-01-31 10:02' },
            { title: '到达时间', time: '2027-01-31 09:58' },
            { title: '下单时间', time: '2027-01-30 20:00' },
          ]}
          footerLabel="售后期限"
          footerValue="2027-02-07 11:02"
        />
      </Sample>
    </>
  );
}

export const ordersSection: KitSection = { id: 'orders', title: '订单', Pieces: OrderPieces };
