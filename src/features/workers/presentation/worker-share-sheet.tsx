/*
 * Renders a poster image for one technician and hands its bytes to WeChat or to the photo library.
 * The poster comes from a provider that belongs to the open sheet, and until it has a value
 * neither sharing nor saving can start. Both actions take the same bytes, write to one failure
 * text and hold each other off through one busy flag. A successful share closes the sheet, while
 * saving leaves it open.
 */
import { useEffect, useRef, useState } from 'react';
import { apiBaseUrlProvider } from '#core/config/app-config.ts';
import { errorText } from '#core/errors/error-text.ts';
import { StateError } from '#core/errors/state-error.ts';
import { photoLibraryServiceProvider } from '#core/media/photo-library-service.ts';
import {
  WechatOpenSdkException,
  type WechatShareScene,
  wechatOpenSdkProvider,
} from '#core/wechat/wechat-open-sdk.ts';
import { type Navigator, useRoute } from '#runtime/navigation/index.ts';
import { asyncProvider, useProviders, useValue } from '#runtime/providers/index.ts';
import { CorvaneButton } from '#shared/ui/buttons/corvane-button.tsx';
import { useAction } from '#shared/ui/buttons/use-action.ts';
import { showCorvaneCupertinoActionSheet } from '#shared/ui/dialogs/show-corvane-cupertino-action-sheet.tsx';
import { CorvaneImage } from '#shared/ui/images/corvane-image.tsx';
import { CorvanePickerSheet } from '#shared/ui/pickers/corvane-picker-sheet.tsx';
import { CorvaneCircularProgress } from '#shared/ui/states/corvane-circular-progress.tsx';
import { tokens } from '#shared/ui/theme/theme.ts';
import { workerShareUrl } from '../domain/worker-share-link.ts';
import { renderCorvaneWorkerSharePoster, type WorkerSharePoster } from './corvane-worker-share-poster.ts';
import styles from './worker-share-sheet.module.css';

/**
 * The link is left out because the sheet builds it from the backend address and `workerNo`, so a
 * caller can't pass one that belongs to somebody else.
 */
type WorkerShareProfile = Omit<WorkerSharePoster, 'shareUrl'>;

/** Offers a poster of the technician to friends, to Moments, and to the phone's photos. */
export const showWorkerShareSheet = (navigator: Navigator, profile: WorkerShareProfile) =>
  navigator.push(<WorkerShareSheet profile={profile} />, { kind: 'sheet', name: 'workerShare' });

function WorkerShareSheet({ profile }: { profile: WorkerShareProfile }) {
  const providers = useProviders();
  const route = useRoute();
  // The state initialiser runs once per mounted sheet, so the provider stays the same through
  // every render. One made in the render itself would start a new poster each time. It also keeps
  // the profile of the first render: a later `profile` prop changes the label but not the image.
  const [posterProvider] = useState(() =>
    asyncProvider(
      'workerSharePoster',
      (ref) =>
        renderCorvaneWorkerSharePoster({
          ...profile,
          shareUrl: workerShareUrl(ref.read(apiBaseUrlProvider), profile.workerNo),
        }),
      { retry: false },
    ),
  );
  // An error may still be there while a new attempt loads, which is why the retry button below
  // also asks for `!loading`.
  const { value: poster, hasError, loading } = useValue(posterProvider);
  // The button that was tapped last. It is never cleared, so it means something only together with
  // `share.isBusy`.
  const [scene, setScene] = useState<WechatShareScene>();
  const [failure, setFailure] = useState<string>();

  const share = useAction(
    async (image: Uint8Array, to: WechatShareScene) => {
      setScene(to);
      // The text may come from either action, so a new attempt removes what the other one left
      // too.
      setFailure(undefined);
      await providers.read(wechatOpenSdkProvider).shareImage(image, to);
      // Sending takes a while, and the sheet may no longer be the current route by then. A failed
      // share throws before this line, so the sheet stays open to show why.
      if (route.isCurrent()) route.close();
    },
    (error) => setFailure(errorText(error, '无法分享，请重试', [WechatOpenSdkException])),
  );
  const save = useAction(
    async (image: Uint8Array) => {
      // Without a choice nothing is saved, and an earlier failure stays in view because it is
      // cleared only after this.
      if (!(await showCorvaneCupertinoActionSheet(route, [{ value: true, label: '保存到相册' }]))) return;
      setFailure(undefined);
      await providers.read(photoLibraryServiceProvider).saveImage(image);
      return { success: '已保存到相册' };
    },
    (error) => setFailure(errorText(error, '保存失败，请稍后重试', [StateError])),
  );
  const isBusy = share.isBusy || save.isBusy;
  // Gives a handler only when a tap could do something. While a save runs, for instance, both
  // share buttons get `undefined`.
  const shareTo = (to: WechatShareScene) =>
    poster && !isBusy ? () => void share.run(poster, to) : undefined;

  return (
    <CorvanePickerSheet title="分享">
      <div className={styles.stage}>
        {poster ? (
          <Poster
            poster={poster}
            name={profile.displayName}
            onLongPress={() => isBusy || void save.run(poster)}
          />
        ) : hasError && !loading ? (
          <>
            海报生成失败，请重试
            <CorvaneButton
              type="text"
              label="重新生成"
              onPressed={() => providers.invalidate(posterProvider)}
            />
          </>
        ) : (
          <CorvaneCircularProgress label="正在生成海报" />
        )}
      </div>
      {poster && <p className={styles.hint}>{save.isBusy ? '正在保存…' : '长按图片保存到相册'}</p>}
      {failure && (
        <p className={styles.failure} role="alert">
          {failure}
        </p>
      )}
      <div className={styles.buttons}>
        <CorvaneButton
          expand
          label="微信好友"
          loading={share.isBusy && scene === 'session'}
          onPressed={shareTo('session')}
        />
        <CorvaneButton
          expand
          type="outlined"
          label="朋友圈"
          loading={share.isBusy && scene === 'timeline'}
          onPressed={shareTo('timeline')}
        />
      </div>
    </CorvanePickerSheet>
  );
}

function Poster({
  poster,
  name,
  onLongPress,
}: {
  poster: Uint8Array;
  name: string;
  onLongPress: () => void;
}) {
  const frame = useRef<HTMLDivElement>(null);
  // Holds the callback of the latest render. Each render makes a new one around its own `isBusy`
  // and `poster`, and the listener below is attached only once: without this it would go on asking
  // the first render whether something is busy.
  const press = useRef(onLongPress);
  useEffect(() => {
    press.current = onLongPress;
  });
  useEffect(() => {
    const element = frame.current;
    // The browser reports a long press as it reports a right click.
    const open = (event: Event) => {
      // Keeps the browser's own menu from opening over the image.
      event.preventDefault();
      press.current();
    };
    element?.addEventListener('contextmenu', open);
    return () => element?.removeEventListener('contextmenu', open);
  }, []);
  return (
    <div ref={frame} className={styles.poster}>
      <CorvaneImage
        image={poster}
        radius={tokens.radiusLg}
        label={`${name}的技师名片`}
        testId="workerSharePoster"
      />
    </div>
  );
}
