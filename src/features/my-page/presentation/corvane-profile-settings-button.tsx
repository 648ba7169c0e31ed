import settingsPicture from '#assets/images/profile-tool-settings.svg';
import { CorvanePressable } from '#shared/ui/buttons/corvane-pressable.tsx';
import { TintedPicture } from '#shared/ui/icons/tinted-picture.tsx';
import styles from './corvane-profile-settings-button.module.css';

/** Opens the settings from the header under 我的. */
export const CorvaneProfileSettingsButton = ({ onPressed }: { onPressed: () => void }) => (
  <CorvanePressable className={styles.button} onPressed={onPressed} semanticLabel="系统设置" title="系统设置">
    <TintedPicture asset={settingsPicture} />
  </CorvanePressable>
);
