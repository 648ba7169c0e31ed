import { useState } from 'react';
import { CorvaneBottomNavigationBar } from '#shared/ui/navigation-bar/corvane-bottom-navigation-bar.tsx';
import { type KitSection, Sample } from './kit-page.tsx';

const customer = [
  { label: '首页', icon: 'home' },
  { label: '技师', icon: 'merchant' },
  { label: '发现', icon: 'discover' },
  { label: '消息', icon: 'messages', badgeCount: 7 },
  { label: '我的', icon: 'profile' },
] as const;

const worker = [
  { label: '工作台', icon: 'workbench' },
  { label: '订单', icon: 'orders', badgeCount: 100 },
  { label: '消息', icon: 'messages', badgeCount: 28 },
  { label: '我的', icon: 'profile' },
] as const;

function NavigationBars() {
  const [selected, select] = useState(0);
  return (
    <>
      <Sample name="CorvaneBottomNavigationBar" bare>
        <CorvaneBottomNavigationBar
          destinations={customer}
          selectedIndex={selected}
          onDestinationSelected={select}
        />
      </Sample>
      <Sample name="nothing selected, large counts" bare>
        <CorvaneBottomNavigationBar
          destinations={worker}
          selectedIndex={-1}
          onDestinationSelected={() => {}}
        />
      </Sample>
    </>
  );
}

export const navigationBarSection: KitSection = {
  id: 'navigation-bar',
  title: '底部导航栏',
  Pieces: NavigationBars,
};
