import 'react';

declare module 'react' {
  /** Lets `style` set variables that the stylesheet beside it reads. */
  interface CSSProperties {
    [variable: `--${string}`]: string | number | undefined;
  }
}
