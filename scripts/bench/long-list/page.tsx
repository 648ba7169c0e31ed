/*
 * Shows one long list whose length comes from the address, with a button at its end that adds more
 * rows. The items are plain numbers, and each is turned into a card when the list asks for it. The
 * measuring functions are hung on the window, where a script outside the page can call them.
 */
import '#shared/ui/theme/theme.css';
import { useState } from 'react';
import { createRoot } from 'react-dom/client';
import { CorvaneAvatar } from '#shared/ui/account/corvane-avatar.tsx';
import { CorvaneListView } from '#shared/ui/lists/corvane-list-view.tsx';
import { CorvaneTag } from '#shared/ui/states/corvane-tag.tsx';
import { CorvaneSurfaceCard } from '#shared/ui/surfaces/corvane-surface-card.tsx';
import { CorvanePriceText } from '#shared/ui/text/corvane-price-text.tsx';
import { CorvaneText } from '#shared/ui/text/corvane-text.tsx';
import { figures } from './figures.ts';

/**
 * Six pictures, repeated by remainder: row 8 gets the one at index 2, man-03.
 */
const photos = ['man-01', 'man-02', 'man-03', 'woman-01', 'woman-02', 'woman-03'].map(
  (name) => `/demo/media/technicians/${name}.webp`,
);

/** As much on a row as the application's own lists have. */
const row = (index: number) => (
  <div style={{ padding: '0 16px 12px' }}>
    <CorvaneSurfaceCard padding={12}>
      <div style={{ display: 'flex', gap: 12 }}>
        <CorvaneAvatar imageUrl={photos[index % photos.length]} radius={30} />
        <div style={{ flex: 1 }}>
          <CorvaneText as="div">技师 {index}</CorvaneText>
          <CorvaneText as="div">从业十二年，擅长肩颈放松与足底按摩，已服务 {index * 7} 位客人</CorvaneText>
          <CorvaneTag label="可预约" />
          <CorvanePriceText amountCents={19800 + index} />
        </div>
      </div>
    </CorvaneSurfaceCard>
  </div>
);

/**
 * Counts from zero: 3 gives 0, 1, 2.
 */
const numbers = (count: number) => Array.from({ length: count }, (_, index) => index);

function LongList() {
  // Read once, on mount. Without the parameter, Number(null) makes it 0 and the list starts empty.
  const [rows, setRows] = useState(() => numbers(Number(new URLSearchParams(location.search).get('rows'))));
  return (
    <div style={{ height: '100vh' }}>
      <CorvaneListView
        items={rows}
        itemKey={String}
        itemBuilder={row}
        empty={null}
        onRefresh={async () => {}}
        testId="list"
        footer={
          <button type="button" onClick={() => setRows(numbers(rows.length + 20))}>
            加载更多
          </button>
        }
      />
    </div>
  );
}

// Set before rendering, so the functions are there by the time a row can be seen.
window.figures = figures;
createRoot(document.getElementById('root') as HTMLElement).render(<LongList />);
