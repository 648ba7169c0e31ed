import poster from '#assets/branding/corvane-splash-poster.svg';
import tabletPoster from '#assets/branding/corvane-splash-tablet.svg';
import styles from './app-splash.module.css';

/** What the person sees while the app starts. */
export function AppSplash() {
  return (
    <div
      className={styles.splash}
      role="img"
      aria-label="澜栖汇，让放松离你更近，正在启动"
      data-testid="splash"
    >
      <picture>
        <source media="(min-width: 600px) and (min-height: 600px)" srcSet={tabletPoster} />
        <img src={poster} alt="" />
      </picture>
    </div>
  );
}
