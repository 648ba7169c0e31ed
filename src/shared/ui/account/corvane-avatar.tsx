import type { CSSProperties, ReactNode } from 'react';
import { CorvaneIcon } from '../icons/corvane-icon.tsx';
import { CorvaneCachedImage } from '../images/corvane-cached-image.tsx';
import { ImageBox } from '../images/image-box.tsx';
import { type Color, cssColor } from '../theme/color.ts';
import styles from './corvane-avatar.module.css';

interface CorvaneAvatarProps {
  imageUrl: string | null | undefined;
  /** Shown for a person without a picture: an icon, or the first letter of the name. */
  fallback?: ReactNode;
  /** Half of its side. */
  radius?: number;
  backgroundColor?: Color;
  foregroundColor?: Color;
  /** Makes it a square with these corners instead of a circle. */
  borderRadius?: CSSProperties['borderRadius'];
  /** Whom it shows; without it the avatar is decoration. */
  semanticLabel?: string;
}

/** The picture of a person: `<CorvaneAvatar imageUrl={user.avatarUrl} radius={24} />`. */
export function CorvaneAvatar({
  imageUrl,
  fallback,
  radius = 20,
  backgroundColor,
  foregroundColor = 'onPrimaryContainer',
  borderRadius,
  semanticLabel,
}: CorvaneAvatarProps) {
  const isRound = borderRadius === undefined;
  const frame = {
    width: 2 * radius,
    height: 2 * radius,
    borderRadius: isRound ? '50%' : borderRadius,
    label: semanticLabel,
  };
  if (imageUrl?.trim()) {
    return (
      <CorvaneCachedImage {...frame} url={imageUrl} fallbackIcon="person" backgroundColor={backgroundColor} />
    );
  }
  return (
    <ImageBox {...frame}>
      <div
        className={styles.nobody}
        style={{ background: cssColor(backgroundColor), color: cssColor(foregroundColor) }}
      >
        {fallback ?? (!isRound && <CorvaneIcon icon="person" />)}
      </div>
    </ImageBox>
  );
}
