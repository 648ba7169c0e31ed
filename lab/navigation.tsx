import { type CSSProperties, type ReactNode, StrictMode, useState } from 'react';
import { createRoot } from 'react-dom/client';
import {
  NavigationView,
  Navigator,
  useBackGuard,
  useIsTop,
  useNavigator,
  useRoute,
} from '#runtime/navigation/index.ts';

const navigator = new Navigator();

function Screen({ title, children }: { title: string; children: ReactNode }) {
  return (
    <main style={{ height: '100%', overflow: 'auto', background: '#f6f4ee', font: '16px/1.5 sans-serif' }}>
      <h1 style={{ margin: 0, padding: 16, background: '#ffe60f', fontSize: 20 }}>{title}</h1>
      <div style={{ display: 'grid', gap: 12, padding: 16 }}>{children}</div>
    </main>
  );
}

function Home() {
  const navigator = useNavigator();
  const isTop = useIsTop();
  const [answer, setAnswer] = useState('');
  const ask = async (opening: Promise<string | undefined>) => setAnswer((await opening) ?? '没有选择');
  return (
    <Screen title="首页">
      <output aria-label="结果">{answer}</output>
      <output aria-label="位置">{isTop ? '在最上面' : '被盖住'}</output>
      <button type="button" onClick={() => ask(navigator.push<string>(<Detail />, { name: 'detail' }))}>
        打开详情
      </button>
      <button
        type="button"
        onClick={() => ask(navigator.push<string>(<Question />, { kind: 'dialog', name: 'question' }))}
      >
        打开对话框
      </button>
      <button
        type="button"
        onClick={() => ask(navigator.push<string>(<Choice />, { kind: 'sheet', label: '选择时间' }))}
      >
        打开底部面板
      </button>
      {Array.from({ length: 40 }, (_, index) => `第 ${index + 1} 行`).map((line) => (
        <p key={line}>{line}</p>
      ))}
    </Screen>
  );
}

function Detail() {
  const navigator = useNavigator();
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
      <button type="button" onClick={() => route.close('详情的结果')}>
        带结果返回
      </button>
      <button type="button" onClick={() => navigator.push(<Detail />, { name: 'detail' })}>
        再开一页
      </button>
      <button type="button" onClick={() => navigator.popToFirst()}>
        回到首页
      </button>
    </Screen>
  );
}

const card: CSSProperties = { background: '#fff', borderRadius: 20, padding: 20, display: 'grid', gap: 12 };

function Question() {
  const route = useRoute<string>();
  return (
    <div style={card}>
      <h2 id={route.titleId} style={{ margin: 0 }}>
        确定取消订单吗？
      </h2>
      <button type="button" onClick={() => route.close('确定')}>
        确定
      </button>
    </div>
  );
}

function Choice() {
  const route = useRoute<string>();
  return (
    <div style={{ ...card, borderRadius: '20px 20px 0 0' }}>
      {['今天', '明天', '后天'].map((day) => (
        <button key={day} type="button" onClick={() => route.close(day)}>
          {day}
        </button>
      ))}
    </div>
  );
}

createRoot(document.getElementById('root') as HTMLElement).render(
  <StrictMode>
    <NavigationView navigator={navigator} root={<Home />} />
  </StrictMode>,
);
