import type { CSSProperties } from 'react';
import { CorvaneIcon } from '../icons/corvane-icon.tsx';
import type { IconName } from '../icons/icon-shapes.ts';
import { TintedPicture } from '../icons/tinted-picture.tsx';
import { type Color, cssColor } from '../theme/color.ts';
import styles from './corvane-settings-icon.module.css';

export const settingsIconColors = {
  blue: '#0079ff',
  cyan: '#32ade6',
  green: '#34c759',
  orange: '#ff9f0a',
  purple: '#af52de',
  red: '#ff3b30',
  gray: '#8e8e93',
  teal: '#00c7be',
  indigo: '#5e5ce6',
} as const;

export type CorvaneSettingsIconTone = keyof typeof settingsIconColors;

interface CorvaneSettingsIconProps {
  icon?: IconName;
  /** The address of a picture in place of the icon; it is drawn in one colour. */
  asset?: string;
  /** The picture is the whole tile and keeps its colours. */
  assetFillsTile?: boolean;
  tone?: CorvaneSettingsIconTone;
  /** A larger picture in white, on blue as on any other tone. */
  filled?: boolean;
  size?: number;
  glyphSize?: number;
  background?: Color;
  foreground?: Color;
  cornerRadius?: number;
}

/** The coloured tile with an icon that starts a row of settings. Unless filled, blue stands for the brand and is drawn in yellow. */
export function CorvaneSettingsIcon({
  icon,
  asset,
  assetFillsTile = false,
  tone = 'blue',
  filled = false,
  size = 32,
  glyphSize = filled ? 22 : 18,
  background = tone === 'blue' && !filled ? 'primaryContainer' : settingsIconColors[tone],
  foreground = filled || (tone !== 'blue' && !asset) ? '#ffffff' : 'onSurface',
  cornerRadius = size / 4,
}: CorvaneSettingsIconProps) {
  const tile: CSSProperties = { width: size, height: size, borderRadius: cornerRadius };
  if (asset && assetFillsTile) return <img className={styles.picture} style={tile} src={asset} alt="" />;
  return (
    <span
      className={styles.tile}
      style={{ ...tile, backgroundColor: cssColor(background), color: cssColor(foreground) }}
    >
      {asset ? (
        <TintedPicture asset={asset} size={glyphSize} />
      ) : (
        icon && <CorvaneIcon icon={icon} size={glyphSize} />
      )}
    </span>
  );
}
