import { errorText } from '#core/errors/error-text.ts';
import type { Navigator } from '#runtime/navigation/index.ts';
import type { Providers } from '#runtime/providers/index.ts';
import { cropImage, pickImages } from '#shared/presentation/routes.ts';
import { showCorvaneCupertinoActionSheet } from '#shared/ui/dialogs/show-corvane-cupertino-action-sheet.tsx';
import { CorvaneToast } from '#shared/ui/toast/corvane-toast.ts';

/**
 * Lets a person take or choose a picture of themselves and cut it to size. Returns the path of its file, or nothing when
 * they turn back; a failure is shown here.
 */
export async function pickAvatar(navigator: Navigator, providers: Providers, cameraPurpose: string) {
  const source = await showCorvaneCupertinoActionSheet<'album' | 'camera'>(
    navigator,
    [
      { value: 'album', label: '从相册选择' },
      { value: 'camera', label: '拍照' },
    ],
    { title: '更换头像' },
  );
  if (!source) return undefined;
  try {
    const limits = { cameraPurpose, maximumSide: 2400, quality: 95 };
    const [picture] = await pickImages(providers, navigator, source, limits);
    return picture && (await cropImage(navigator, picture.file, '裁剪头像'))?.path;
  } catch (error) {
    CorvaneToast.info(errorText(error, '无法处理所选图片，请重新选择'));
    return undefined;
  }
}
