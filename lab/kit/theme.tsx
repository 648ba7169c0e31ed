import { CorvaneIcon } from '#shared/ui/icons/corvane-icon.tsx';
import { type IconName, iconShapes } from '#shared/ui/icons/icon-shapes.ts';
import { type Color, cssColor } from '#shared/ui/theme/color.ts';
import { colors } from '#shared/ui/theme/theme.ts';
import { type KitSection, Sample } from './kit-page.tsx';
import styles from './theme.module.css';

export const themeSection: KitSection = {
  id: 'theme',
  title: '颜色与图标',
  Pieces: () => (
    <>
      <Sample name="colors">
        {Object.keys(colors).map((name) => (
          <span key={name} className={styles.color}>
            <span className={styles.swatch} style={{ background: cssColor(name as Color) }} />
            {name}
          </span>
        ))}
      </Sample>
      <Sample name="CorvaneIcon">
        {Object.keys(iconShapes).map((name) => (
          <span key={name} className={styles.icon}>
            <CorvaneIcon icon={name as IconName} />
            {name}
          </span>
        ))}
      </Sample>
    </>
  ),
};
