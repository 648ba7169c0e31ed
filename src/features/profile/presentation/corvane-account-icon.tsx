import appleLogo from '#assets/auth/apple-fill.svg';
import { CorvaneProfileStyle } from '#shared/ui/account/corvane-profile-style.ts';
import { CorvaneSettingsIcon } from '#shared/ui/cells/corvane-settings-icon.tsx';
import { tokens } from '#shared/ui/theme/theme.ts';

interface CorvaneAccountIconProps {
  /** The address of a picture; the Apple logo without it. */
  asset?: string | undefined;
  /** Gives it a tile, to lead a row instead of a field. */
  filled?: boolean;
  /** Draws it in WeChat's green. */
  brandTint?: boolean;
}

/** Shows what kind of account or setting a row or a field is about. */
export function CorvaneAccountIcon({
  asset = appleLogo,
  filled = false,
  brandTint = false,
}: CorvaneAccountIconProps) {
  return (
    <CorvaneSettingsIcon
      asset={asset}
      size={filled ? 40 : 24}
      glyphSize={24}
      cornerRadius={tokens.radiusMd}
      background={filled ? CorvaneProfileStyle.iconSurface : 'transparent'}
      foreground={brandTint ? '#07c160' : 'onSurface'}
    />
  );
}
