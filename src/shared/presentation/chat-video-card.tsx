import { clsx } from 'clsx';
import { useEffect, useRef, useState } from 'react';
import type { DownloadProgress } from '#api/endpoint.ts';
import { files } from '#platform/files/index.ts';
import { type Route, useIsTop, useRoute } from '#runtime/navigation/index.ts';
import { CorvanePressable } from '#shared/ui/buttons/corvane-pressable.tsx';
import { CorvaneMediaPlaybackSymbol } from '#shared/ui/images/corvane-media-playback-button.tsx';
import { type ImageSource, imageKey } from '#shared/ui/images/image-source.ts';
import { ImageView } from '#shared/ui/images/image-view.tsx';
import { CorvaneCircularProgress } from '#shared/ui/states/corvane-circular-progress.tsx';
import { CorvaneToast } from '#shared/ui/toast/corvane-toast.ts';
import styles from './chat-video-card.module.css';
import { showVideoPreview } from './routes.ts';

interface ChatVideoCardProps {
  /** Undefined until it has come. */
  cover: ImageSource | undefined;
  /** Width by height, if it is known before the cover shows. */
  aspectRatio?: number | undefined;
  durationSeconds?: number | undefined;
  /** Returns the path of a file that can be played, downloaded if need be. */
  loadPath: (onProgress: DownloadProgress) => Promise<string>;
}

interface Opening {
  /** Undefined while the player is being prepared. */
  readonly received?: string;
  readonly share?: number | undefined;
}

/** On each page one video opens at a time. */
const opening = new WeakMap<Route, symbol>();

/** So that a card that scrolls back into view has its size at once. */
const coverShapes = new Map<string, number>();

const mebibyte = 1024 * 1024;

/** A video in a chat. A tap fetches and plays it. */
export function ChatVideoCard({ cover, aspectRatio, durationSeconds, loadPath }: ChatVideoCardProps) {
  const route = useRoute();
  const isTop = useIsTop();
  const own = useRef(Symbol('video'));
  const [state, setState] = useState<Opening>();
  const picture = useRef<HTMLImageElement>(null);
  const [, drawAgain] = useState({});

  const leave = () => {
    if (opening.get(route) !== own.current) return;
    opening.delete(route);
    setState(undefined);
  };
  const leaveLater = useRef(leave);
  // Whoever goes on to another page doesn't wait for it any more.
  // biome-ignore lint/correctness/useExhaustiveDependencies: something has come above, or gone
  useEffect(() => {
    if (!route.isCurrent()) leaveLater.current();
  }, [isTop, route]);
  useEffect(() => () => leaveLater.current(), []);

  const open = async () => {
    if (opening.has(route)) return;
    opening.set(route, own.current);
    const isWanted = () => opening.get(route) === own.current && route.isCurrent();
    setState({});
    try {
      const path = await loadPath((received, total = 0) => {
        if (isWanted()) setState(progressOf(received, total));
      });
      const video = await files.read(path);
      if (!isWanted()) return;
      if (!video) throw new Error('The video is gone');
      leave();
      await showVideoPreview(route, video);
    } catch {
      if (isWanted()) CorvaneToast.show('视频加载失败，请稍后重试');
    } finally {
      leave();
    }
  };

  const coverShape = cover ? coverShapes.get(imageKey(cover)) : undefined;
  const shape = aspectRatio ?? coverShape ?? 196 / 132;
  const ratio = Math.min(Math.max(shape, 1 / 3), 3);
  return (
    <CorvanePressable
      className={styles.card}
      style={{ aspectRatio: ratio, width: Math.min(196, 240 * ratio) }}
      semanticLabel="播放视频"
      onPressed={() => void open()}
    >
      {cover && (
        <ImageView
          ref={picture}
          className={styles.cover}
          source={cover}
          fit="contain"
          onLoaded={() => {
            const { naturalWidth = 0, naturalHeight = 0 } = picture.current ?? {};
            if (coverShapes.has(imageKey(cover)) || naturalHeight === 0) return;
            coverShapes.set(imageKey(cover), naturalWidth / naturalHeight);
            drawAgain({});
          }}
          onFailed={() => {}}
        />
      )}
      {state?.received === undefined ? (
        <CorvaneMediaPlaybackSymbol playing={false} size={64} className={clsx(state && styles.preparing)} />
      ) : (
        <span className={styles.progress} data-testid="chatVideoLoading">
          <CorvaneCircularProgress
            size={24}
            color="#ffffff"
            {...(state.share !== undefined && { value: state.share })}
          />
          {state.received}
        </span>
      )}
      {durationSeconds !== undefined && (
        <span className={styles.duration}>{lengthText(durationSeconds)}</span>
      )}
    </CorvanePressable>
  );
}

/** A total of 0 or less is unknown. */
function progressOf(received: number, total: number): Opening {
  if (total >= 1) {
    const percent = Math.min(Math.max(Math.trunc((received * 100) / total), 0), 100);
    return { received: `下载 ${percent}%`, share: percent / 100 };
  }
  const tenths = Math.trunc((received * 10) / mebibyte);
  return { received: tenths > 0 ? `已下载 ${(tenths / 10).toFixed(1)} MiB` : '' };
}

const twoDigits = (part: number) => String(Math.trunc(part)).padStart(2, '0');
const lengthText = (seconds: number) => `${twoDigits(seconds / 60)}:${twoDigits(seconds % 60)}`;
