import { useEffect, useRef, useState } from 'react';
import { StateError } from '#core/errors/state-error.ts';
import { photoLibraryServiceProvider } from '#core/media/photo-library-service.ts';
import { useRoute } from '#runtime/navigation/index.ts';
import { useProviders } from '#runtime/providers/index.ts';
import { CorvanePressable } from '#shared/ui/buttons/corvane-pressable.tsx';
import { useAction } from '#shared/ui/buttons/use-action.ts';
import { showCorvaneCupertinoActionSheet } from '#shared/ui/dialogs/show-corvane-cupertino-action-sheet.tsx';
import { CorvaneImage } from '#shared/ui/images/corvane-image.tsx';
import { failureToast } from '#shared/ui/toast/failure-toast.ts';

interface ConfirmationCodeProps {
  picture: Uint8Array;
  /** "微信" or "支付宝". */
  wallet: string;
  testId: string;
}

/** A code to scan with another phone; or to save, and to open from the album. */
export function ConfirmationCode({ picture: latest, wallet, testId }: ConfirmationCodeProps) {
  // Most often it is the same when it is fetched again, and mustn't flash up while somebody scans it.
  const [picture, setPicture] = useState(latest);
  if (picture.length !== latest.length || picture.some((byte, index) => byte !== latest[index])) {
    setPicture(latest);
  }
  const shown = useRef(picture);
  useEffect(() => {
    shown.current = picture;
  }, [picture]);
  const providers = useProviders();
  const route = useRoute();
  const save = useAction(
    async () => {
      const action = { value: true, label: '保存到相册' };
      if (!(await showCorvaneCupertinoActionSheet(route, [action]))) return;
      // A newer one may have come while the menu was open.
      await providers.read(photoLibraryServiceProvider).saveImage(shown.current);
      return { success: '已保存到相册' };
    },
    failureToast('保存失败，请稍后重试', [StateError]),
  );
  return (
    <CorvanePressable
      semanticLabel={`${wallet}认证二维码，长按保存到相册`}
      onPressed={() => void save.run()}
      // The browser reports a long press as it reports a right click.
      onContextMenu={(event) => {
        event.preventDefault();
        void save.run();
      }}
      testId={testId}
    >
      <CorvaneImage
        image={picture}
        fit="contain"
        width={200}
        height={200}
        errorWidget="认证码加载失败，请刷新后重试"
      />
    </CorvanePressable>
  );
}
