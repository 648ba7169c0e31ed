import { clsx } from 'clsx';
import pauseSymbol from '#assets/images/media-pause.svg';
import playSymbol from '#assets/images/media-play.svg';
import { CorvaneIconButton } from '../buttons/corvane-icon-button.tsx';
import styles from './corvane-media-button.module.css';

interface CorvaneMediaPlaybackSymbolProps {
  playing: boolean;
  size: number;
  className?: string | undefined;
}

/** Two bars while something plays, else a triangle: what a press would lead to. */
export function CorvaneMediaPlaybackSymbol({ playing, size, className }: CorvaneMediaPlaybackSymbolProps) {
  return (
    <img
      className={clsx(styles.symbol, className)}
      src={playing ? pauseSymbol : playSymbol}
      width={size}
      height={size}
      alt=""
      draggable={false}
    />
  );
}

interface CorvaneMediaPlaybackButtonProps {
  playing: boolean;
  /** Without it the button is disabled. */
  onPressed?: (() => void) | undefined;
  testId?: string;
}

export function CorvaneMediaPlaybackButton({ playing, onPressed, testId }: CorvaneMediaPlaybackButtonProps) {
  return (
    <CorvaneIconButton
      size="large"
      color="#ffffff"
      semanticLabel={playing ? '暂停' : '播放'}
      onPressed={onPressed}
      testId={testId}
      iconWidget={
        <span className={styles.symbols}>
          {[true, false].map((symbol) => (
            <CorvaneMediaPlaybackSymbol
              key={String(symbol)}
              playing={symbol}
              size={48}
              className={symbol === playing ? styles.current : undefined}
            />
          ))}
        </span>
      }
    />
  );
}
