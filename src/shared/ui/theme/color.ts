import { type ColorName, colors } from './theme.ts';

/** A colour of the theme by name, or any colour as CSS writes it where the theme has none. */
export type Color =
  ColorName | `#${string}` | `rgb(${string}` | `var(--${string}` | 'currentColor' | 'transparent';

/** `cssColor('success')` is `var(--color-success)`; a CSS colour stays as it is. */
export function cssColor(color: Color): string;
export function cssColor(color: Color | undefined): string | undefined;
export function cssColor(color: Color | undefined) {
  return color !== undefined && color in colors ? `var(--color-${kebabCase(color)})` : color;
}

/** A colour of the theme at another opacity: `thinned('error', 0.1)`. */
export function thinned(color: ColorName, opacity: number): `rgb(${string}` {
  return `rgb(var(--rgb-${kebabCase(color)}) / ${opacity})`;
}

/** `onSurfaceVariant` as CSS names it: `on-surface-variant`. */
export function kebabCase(name: string) {
  return name.replace(/[A-Z]/g, (letter) => `-${letter.toLowerCase()}`);
}
