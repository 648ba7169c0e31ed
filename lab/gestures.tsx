import '#shared/ui/theme/theme.css';
import { StrictMode, useEffect, useRef, useState } from 'react';
import { createRoot } from 'react-dom/client';
import { trackDrag } from '#runtime/gestures/drag.ts';
import { type Moment, runMotion } from '#runtime/gestures/motion.ts';
import { spring } from '#runtime/gestures/spring.ts';

/** A row that follows a horizontal finger and springs back, in a list that scrolls. */
function Row({ name }: { name: string }) {
  const row = useRef<HTMLButtonElement>(null);
  const [taps, setTaps] = useState(0);

  useEffect(() => {
    const element = row.current;
    if (!element) return;
    let offset = 0;
    let catchRow: () => Moment = () => ({ position: 0, velocity: 0, done: true });
    const draw = (position: number) => {
      offset = position;
      element.style.transform = `translateX(${position}px)`;
    };
    const springBack = (velocity: number) => {
      catchRow = runMotion(spring({ from: offset, to: 0, velocity, damping: 26 }), draw);
    };
    let start = 0;
    return trackDrag(element, {
      claims({ x, y }) {
        if (Math.abs(x) <= Math.abs(y)) return false;
        start = catchRow().position - x;
        return true;
      },
      move: ({ x }) => draw(start + x),
      end: ({ x }) => springBack(x),
      cancel: () => springBack(0),
    });
  }, []);

  return (
    <button
      ref={row}
      type="button"
      onClick={() => setTaps(taps + 1)}
      style={{ height: 64, width: '100%', background: '#fff' }}
    >
      {name}，点了 {taps} 次
    </button>
  );
}

createRoot(document.getElementById('root') as HTMLElement).render(
  <StrictMode>
    <main style={{ height: '100vh', overflow: 'auto', display: 'grid', gap: 8 }}>
      {Array.from({ length: 30 }, (_, index) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: the rows never change
        <Row key={index} name={`第 ${index + 1} 行`} />
      ))}
    </main>
  </StrictMode>,
);
