import { useState } from 'react';
import { useRoute } from '#runtime/navigation/index.ts';
import { paginatedList } from '#shared/application/paginated-list-notifier.ts';
import { CorvaneAppBar } from '#shared/ui/bars/corvane-app-bar.tsx';
import { CorvanePage } from '#shared/ui/bars/corvane-page.tsx';
import { CorvaneDisclosureCell } from '#shared/ui/cells/corvane-disclosure-cell.tsx';
import { CorvaneListContent } from '#shared/ui/lists/corvane-list-content.tsx';
import { LoadedList } from '#shared/ui/lists/loaded-list.tsx';
import { CorvaneEmpty } from '#shared/ui/states/corvane-empty.tsx';
import { CorvanePinnedTabs } from '#shared/ui/tabs/corvane-pinned-tabs.tsx';
import { CorvaneTabBar } from '#shared/ui/tabs/corvane-tab-bar.tsx';
import { CorvaneTabPages } from '#shared/ui/tabs/corvane-tab-pages.tsx';
import { useTabController } from '#shared/ui/tabs/tab-controller.ts';
import { CorvaneText } from '#shared/ui/text/corvane-text.tsx';
import { type KitSection, Sample } from './kit-page.tsx';

const states = ['全部', '待付款', '待接单', '进行中', '已完成', '已取消', '售后'];

const itself = (order: string) => order;
const orderRow = (order: string) => <Order title={order} />;
const loadedOrderRow = ({ id }: { id: string }) => <Order title={id} />;

function Order({ title }: { title: string }) {
  const route = useRoute();
  const open = () =>
    void route.push(<CorvanePage appBar={<CorvaneAppBar title={title} />}>{null}</CorvanePage>);
  return <CorvaneDisclosureCell title={title} onTap={open} />;
}

function Tabs() {
  const tabs = useTabController();
  const [loads, setLoads] = useState<string[]>([]);
  const [lists] = useState(() =>
    states.map((state) =>
      paginatedList(state, async (_, page) => {
        await new Promise((resolve) => setTimeout(resolve, 300));
        setLoads((before) => [...before, `${state} ${page}`]);
        const items = Array.from({ length: 20 }, (_, row) => ({
          id: `${state}的订单 ${(page - 1) * 20 + row + 1}`,
        }));
        return { items, total: 60 };
      }),
    ),
  );
  return (
    <>
      <Sample name="CorvaneTabBar and CorvaneTabPages: swipe or tap" bare>
        <div style={{ display: 'flex', flexDirection: 'column', height: 560 }}>
          <CorvaneTabBar tabs={tabs} labels={states} />
          <CorvaneTabPages
            tabs={tabs}
            pages={lists.map((list) => (
              <LoadedList
                key={list.name}
                from={list}
                failure="订单加载失败"
                itemBuilder={loadedOrderRow}
                empty={<CorvaneEmpty title="暂无订单" />}
              />
            ))}
            testId="tabPages"
          />
        </div>
      </Sample>
      <Sample name="pages loaded so far">
        <output>{loads.join('，')}</output>
      </Sample>
      <ShortBar />
      <Reviews />
    </>
  );
}

function ShortBar() {
  const tabs = useTabController(1);
  return (
    <Sample name="small labels; tabs that share the width" bare>
      <CorvaneTabBar size="small" tabs={tabs} labels={['可使用', '已使用', '已失效']} />
      <br />
      <CorvaneTabBar tabs={tabs} labels={['订单收支', '待结算', '提现']} />
    </Sample>
  );
}

const reviews = {
  全部: 60,
  好评: 25,
  有内容: 3,
  差评: 0,
};

const reviewLabels = Object.entries(reviews).map(([kind, count]) => (
  <CorvaneText key={kind}>
    {kind} <small>{count}</small>
  </CorvaneText>
));

function Reviews() {
  const tabs = useTabController();
  return (
    <Sample name="CorvanePinnedTabs: the header scrolls away, the tabs stay" bare>
      <div style={{ height: 560 }}>
        <CorvanePinnedTabs
          tabs={tabs}
          header={<div style={{ padding: '100px 48px', background: '#fff' }}>综合评分 4.9</div>}
          bar={<CorvaneTabBar tabs={tabs} labels={reviewLabels} />}
          pages={Object.entries(reviews).map(([kind, count]) => (
            <CorvaneListContent
              key={kind}
              items={Array.from({ length: count }, (_, row) => `${kind}的评价 ${row + 1}`)}
              itemKey={itself}
              itemBuilder={orderRow}
              empty={<CorvaneEmpty title="暂无评价" />}
            />
          ))}
          onRefresh={() => new Promise((resolve) => setTimeout(resolve, 900))}
          testId="pinnedTabs"
        />
      </div>
    </Sample>
  );
}

export const tabsSection: KitSection = { id: 'tabs', title: '标签页', Pieces: Tabs };
