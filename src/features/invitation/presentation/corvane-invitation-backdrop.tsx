/*
 * Paints a picture of gradient waves, sized to the element that it lies in, together with the
 * children. A `ResizeObserver` puts the measured size into state, and `Waves` turns what `wavesIn`
 * computes from it into SVG paths. The paths are in pixels and not scaled, so a new size means new
 * paths. Before the first measurement the children are there without waves.
 */
import { type ReactNode, useCallback, useId, useState } from 'react';
import { flushSync } from 'react-dom';
import styles from './corvane-invitation-backdrop.module.css';

/** Warm waves behind whatever scrolls above them. */
export function CorvaneInvitationBackdrop({ children }: { children: ReactNode }) {
  const [size, setSize] = useState<{ width: number; height: number }>();
  // Has to stay the same function between renders. A new one would make React detach and attach
  // the ref again, with a new observer after each change of size. React calls the returned
  // function when the element goes, which ends the observing.
  const measure = useCallback((element: HTMLElement | null) => {
    if (!element) return;
    const observer = new ResizeObserver(([entry]) => {
      if (!entry) return;
      const { width, height } = entry.contentRect;
      // Before the picture, or the ground would be bare at first.
      flushSync(() => setSize({ width, height }));
    });
    observer.observe(element);
    return () => observer.disconnect();
  }, []);
  return (
    <div ref={measure} className={styles.backdrop}>
      {size && <Waves {...size} />}
      {children}
    </div>
  );
}

/**
 * Paints the waves in the order of the array, so a later one covers those before it.
 */
function Waves({ width, height }: { width: number; height: number }) {
  // Gradients are found by their id in the whole document. The prefix keeps two backdrops from
  // using each other's, and the index tells the waves of one picture apart.
  const id = useId();
  return (
    <svg className={styles.waves} width={width} height={height} aria-hidden={true}>
      {wavesIn(width, height).map(({ path, from, to, colors }, index) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: the waves never change places
        <g key={index}>
          <linearGradient
            id={`${id}${index}`}
            gradientUnits="userSpaceOnUse"
            x1={from[0]}
            y1={from[1]}
            x2={to[0]}
            y2={to[1]}
          >
            {colors.map(([offset, color]) => (
              <stop key={offset} offset={offset} stopColor={color} />
            ))}
          </linearGradient>
          <path d={path} fill={`url(#${id}${index})`} />
        </g>
      ))}
    </svg>
  );
}

type Point = readonly [x: number, y: number];

interface Wave {
  readonly path: string;
  /** The gradient runs from here … */
  readonly from: Point;
  /** … to there. */
  readonly to: Point;
  /**
   * Offsets run from 0 to 1 and must differ within a wave, as they serve as keys. In a colour of
   * eight digits the last two are the opacity: `00` is invisible.
   */
  readonly colors: readonly (readonly [offset: number, color: string])[];
}

/** From the ground up. The upper waves grow with the width; the lower ones stay at the foot of the page. */
function wavesIn(w: number, h: number): readonly Wave[] {
  // For a page 400 wide and 800 high, `top` is 240, `foot` is 584 and `swing` is 200.
  const top = 0.6 * w;
  const foot = 0.73 * h;
  // Follows the width between two limits: 200 wide gives 130 and not 100, 600 wide gives 260 and
  // not 300. So the lower waves neither go flat on a narrow page nor grow too steep on a wide one.
  const swing = Math.min(260, Math.max(130, 0.5 * w));
  // The first shape is opaque and fills the whole area, so it must stay first. The others are
  // translucent and let it show. The last two run down to `h`, so they reach the bottom edge at
  // any height.
  return [
    {
      path: `M0 0H${w}V${h}H0Z`,
      from: [0, 0],
      to: [w, h],
      colors: [
        [0, '#fff5d8'],
        [0.36, '#fffbf3'],
        [0.72, '#fff8e9'],
        [1, '#ffffff'],
      ],
    },
    {
      path: `M0 0H${w}C${0.75 * w} ${-0.24 * top} ${0.5 * w} ${0.84 * top} ${0.34 * w} ${0.68 * top}C${0.16 * w} ${0.46 * top} ${0.14 * w} ${0.1 * top} 0 0Z`,
      from: [0, 0],
      to: [0, top],
      colors: [
        [0, '#ffecad99'],
        [1, '#fff9e400'],
      ],
    },
    {
      path: `M0 ${0.46 * w}C${0.18 * w} ${0.47 * w} ${0.26 * w} ${0.65 * w} ${0.48 * w} ${0.63 * w}C${0.71 * w} ${0.6 * w} ${0.86 * w} ${0.38 * w} ${w} ${0.4 * w}V${0.82 * w}H0Z`,
      from: [0, 0.4 * w],
      to: [0, 0.82 * w],
      colors: [
        [0, '#ffeba066'],
        [1, '#fff9e400'],
      ],
    },
    {
      path: `M0 ${foot - 0.3 * swing}C${0.27 * w} ${foot - 0.1 * swing} ${0.53 * w} ${foot + 0.78 * swing} ${w} ${foot + 0.15 * swing}V${h}H0Z`,
      from: [0, foot - 0.3 * swing],
      to: [0, h],
      colors: [
        [0, '#fff5db00'],
        [0.45, '#ffe9b388'],
        [1, '#fff5db00'],
      ],
    },
    {
      path: `M0 ${foot + 0.1 * swing}C${0.3 * w} ${foot + 0.03 * swing} ${0.42 * w} ${foot + 0.78 * swing} ${0.65 * w} ${foot + 0.32 * swing}C${0.82 * w} ${foot + 0.12 * swing} ${0.9 * w} ${foot + 0.06 * swing} ${w} ${foot}V${h}H0Z`,
      from: [0, foot],
      to: [w, h],
      colors: [
        [0, '#fff7e2bb'],
        [0.5, '#ffe7ac88'],
        [1, '#ffffff00'],
      ],
    },
  ];
}
