import '#shared/ui/theme/theme.css';
import { type CSSProperties, type ReactNode, StrictMode, useState } from 'react';
import { createRoot } from 'react-dom/client';
import {
  connectBackButton,
  lazyPage,
  leadsBack,
  NavigationView,
  routeStackProvider,
  useBackGuard,
  useIsTop,
  useRoute,
} from '#runtime/navigation/index.ts';
import {
  Container,
  Notifier,
  notifier,
  ProviderScope,
  useProviders,
  useValue,
} from '#runtime/providers/index.ts';

class Root extends Notifier<'home' | 'workbench'> {
  build() {
    return 'home' as const;
  }

  change() {
    this.state = this.state === 'home' ? 'workbench' : 'home';
  }
}

const rootProvider = notifier('root', () => new Root());
const latePage = lazyPage(() => import('./navigation-late-page.tsx').then((module) => module.LatePage));

function Screen({ title, children }: { title: string; children: ReactNode }) {
  return (
    <main
      aria-label={title}
      style={{ height: '100%', overflow: 'auto', background: '#f6f4ee', font: '16px/1.5 sans-serif' }}
    >
      <h1 style={{ margin: 0, padding: 16, background: '#ffe60f', fontSize: 20 }}>{title}</h1>
      <div style={{ display: 'grid', gap: 12, padding: 16 }}>{children}</div>
    </main>
  );
}

function Action({ label, onTap }: { label: string; onTap: () => void }) {
  return (
    <button type="button" onClick={onTap} style={{ font: 'inherit', padding: 8 }}>
      {label}
    </button>
  );
}

function Home() {
  const route = useRoute();
  const isTop = useIsTop();
  const [answer, setAnswer] = useState('');
  const ask = async (opening: Promise<string | undefined>) => setAnswer((await opening) ?? '没有选择');
  return (
    <Screen title="首页">
      {Array.from({ length: 20 }, (_, index) => `第 ${index + 1} 行`).map((line) => (
        <p key={line}>{line}</p>
      ))}
      <output aria-label="结果">{answer}</output>
      <output aria-label="位置">{isTop ? '在最上面' : '被盖住'}</output>
      <Action label="打开详情" onTap={() => ask(route.push(<Detail />, { name: 'detail' }))} />
      <Action label="打开对话框" onTap={() => ask(route.push(<Question />, { kind: 'dialog' }))} />
      <Action
        label="打开底部面板"
        onTap={() => ask(route.push(<Choice />, { kind: 'sheet', label: '选择日期' }))}
      />
      <Action label="打开菜单" onTap={() => ask(route.push(<Menu />, { kind: 'menu' }))} />
      <Action label="打开后加载的页面" onTap={() => route.push(latePage({ name: '小兰' }))} />
    </Screen>
  );
}

function Detail() {
  const providers = useProviders();
  const route = useRoute<string>();
  const [locked, setLocked] = useState(false);
  useBackGuard(() => !locked);
  return (
    <Screen title="详情">
      <label>
        <input type="checkbox" checked={locked} onChange={(event) => setLocked(event.target.checked)} />{' '}
        不许返回
      </label>
      <input aria-label="备注" placeholder="备注" />
      <button {...leadsBack} type="button" aria-label="返回" onClick={() => void route.back()}>
        ‹
      </button>
      <Action label="带结果返回" onTap={() => route.close('详情的结果')} />
      <Action label="再开一页" onTap={() => route.push(<Detail />, { name: 'detail' })} />
      <Action
        label="换成另一页"
        onTap={() => {
          void route.push(<Detail />, { name: 'detail' });
          route.close();
        }}
      />
      <Action label="更换首页" onTap={() => providers.notifier(rootProvider).change()} />
      <Action label="回到首页" onTap={() => providers.notifier(routeStackProvider).popToFirst()} />
    </Screen>
  );
}

const card: CSSProperties = { background: '#fff', borderRadius: 20, padding: 20, display: 'grid', gap: 12 };

function Question() {
  const route = useRoute<string>();
  return (
    <div style={card}>
      <h2 id={route.titleId} style={{ margin: 0, fontSize: 18 }}>
        确定取消订单吗？
      </h2>
      <Action label="确定" onTap={() => route.close('确定')} />
    </div>
  );
}

function Choice() {
  const route = useRoute<string>();
  return (
    <div style={{ ...card, borderRadius: '20px 20px 0 0' }}>
      <input aria-label="备注" placeholder="备注" />
      {['今天', '明天', '后天'].map((day) => (
        <Action key={day} label={day} onTap={() => route.close(day)} />
      ))}
    </div>
  );
}

function Menu() {
  const route = useRoute<string>();
  return (
    <div role="menu" style={{ ...card, position: 'absolute', right: 16, top: 64 }}>
      <button type="button" role="menuitem" onClick={() => route.close('分享')}>
        分享
      </button>
    </div>
  );
}

function App() {
  const root = useValue(rootProvider);
  return <NavigationView root={root === 'home' ? <Home /> : <Screen title="工作台">今天没有订单</Screen>} />;
}

const container = new Container();
connectBackButton(container.notifier(routeStackProvider));
createRoot(document.getElementById('root') as HTMLElement).render(
  <StrictMode>
    <ProviderScope container={container}>
      <App />
    </ProviderScope>
  </StrictMode>,
);
