/**
 * The one light theme. Every value also exists as a CSS variable (see tokens.css): `colors.onSurface` is
 * `var(--color-on-surface)` and, to be thinned, `rgb(var(--rgb-on-surface) / 12%)`; `type.titleLarge` is
 * `font: var(--font-title-large)`; `tokens.radiusMd` is `var(--radius-md)`.
 */

const ink = '#1f1f1f';
const brand = '#ffe60f';
const brandSoft = '#fff06f';

/** What a colour is for, after the roles of a colour scheme. */
const colorScheme = {
  primary: brand,
  onPrimary: ink,
  primaryContainer: brandSoft,
  onPrimaryContainer: ink,
  secondary: '#ffd417',
  onSecondary: ink,
  secondaryContainer: brandSoft,
  onSecondaryContainer: ink,
  tertiary: '#ff4444',
  onTertiary: '#ffffff',
  tertiaryContainer: '#ffeeee',
  onTertiaryContainer: ink,
  error: '#f22020',
  onError: '#ffffff',
  errorContainer: '#fdecec',
  onErrorContainer: '#8a2a2a',
  surface: '#ffffff',
  onSurface: ink,
  onSurfaceVariant: '#888888',
  surfaceContainerLowest: '#ffffff',
  surfaceContainerLow: '#ffffff',
  surfaceContainer: '#ffffff',
  surfaceContainerHigh: '#eeeeee',
  surfaceContainerHighest: '#eeeeee',
  inverseSurface: '#333027',
  onInverseSurface: '#f6f0e2',
  outline: '#cccccc',
  outlineVariant: '#ccccccb8',
  shadow: ink,
  /** What lies behind cards and lists. */
  background: '#f3f5f9',
} as const;

/** Colours with a meaning of their own, wherever they appear. */
const semanticColors = {
  price: '#ff4444',
  onBrand: ink,
  selectedForeground: ink,
  brandSoft,
  link: '#2c8acc',
  notice: '#8a6500',
  success: '#18a058',
  warning: '#e88a00',
  info: '#2c8acc',
  danger: '#ff4444',
  textPrimary: ink,
  textSecondary: '#888888',
  textTertiary: '#aaaaaa',
  border: '#cccccc',
  fill: '#eeeeee',
  divider: '#eeeeee',
  surfaceCard: '#ffffff',
  brand,
  brandLight: brandSoft,
  onMedia: '#ecefea',
  promotion: '#ff4444',
  badge: '#f22020',
  highlight: '#f85f33',
  rating: '#f85f33',
} as const;

export const colors = { ...colorScheme, ...semanticColors };

/** Corners and distances in pixels, lines and shadows as CSS writes them. */
export const tokens = {
  radiusNone: 0,
  radiusXs: 4,
  radiusSm: 8,
  radiusMd: 12,
  radiusLg: 16,
  radiusXl: 20,
  cardRadius: 12,
  /** Turns any control into a stadium. */
  pillRadius: 9999,
  spaceXs: 4,
  spaceSm: 8,
  spaceMd: 12,
  spaceLg: 16,
  spaceXl: 24,
  /** Between the parts of a card. */
  divider: '0.5px solid rgb(var(--rgb-border) / 55%)',
  shadowLow: '0 2px 8px #00000014',
  shadowMedium: '0 4px 14px #0000001a',
  shadowHigh: '0 5px 18px #00000022',
  /** Cards lie flat: those that ask for a shadow get none. */
  cardShadow: 'none',
} as const;

interface TypeStyle {
  size: number;
  weight: number;
  /** In pixels at text scale 1. */
  lineHeight: number;
}

export const type = {
  displayLarge: { size: 32, weight: 600, lineHeight: 32 },
  displayMedium: { size: 32, weight: 600, lineHeight: 40 },
  displaySmall: { size: 28, weight: 600, lineHeight: 36 },
  headlineLarge: { size: 28, weight: 600, lineHeight: 36 },
  headlineMedium: { size: 24, weight: 600, lineHeight: 32 },
  headlineSmall: { size: 18, weight: 600, lineHeight: 24 },
  titleLarge: { size: 18, weight: 600, lineHeight: 24 },
  titleMedium: { size: 18, weight: 600, lineHeight: 24 },
  titleSmall: { size: 14, weight: 600, lineHeight: 20 },
  bodyLarge: { size: 16, weight: 400, lineHeight: 24 },
  bodyMedium: { size: 14, weight: 400, lineHeight: 20 },
  bodySmall: { size: 12, weight: 400, lineHeight: 16 },
  labelLarge: { size: 14, weight: 600, lineHeight: 20 },
  labelMedium: { size: 12, weight: 600, lineHeight: 16 },
  labelSmall: { size: 12, weight: 400, lineHeight: 16 },
} as const satisfies Record<string, TypeStyle>;

export type ColorName = keyof typeof colors;
