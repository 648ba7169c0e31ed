import { StateError } from '#core/errors/state-error.ts';
import {
  type Host,
  HostError,
  HostMethodMissing,
  host,
  type PhotoLibraryFailure,
} from '#platform/host/index.ts';
import { lookupTable } from '#runtime/lookup-table.ts';
import { provider } from '#runtime/providers/index.ts';

const largestImageBytes = 10 * 1024 * 1024;
const invalidImage = '图片无效，请重新选择图片后重试';

const messages = lookupTable({
  SCREENSHOT_REQUIRED: '当前安卓版本不支持直接保存，请截图保存图片',
  PERMISSION_DENIED: '未获得相册保存权限，请在系统设置中允许添加照片',
  INVALID_IMAGE: invalidImage,
} satisfies Record<PhotoLibraryFailure, string>);

/** The phone's photo library. Its failures are texts for people. */
export class PhotoLibraryService {
  readonly #host: Host;

  constructor(host: Host) {
    this.#host = host;
  }

  async saveImage(bytes: Uint8Array): Promise<void> {
    if (bytes.length === 0 || bytes.length > largestImageBytes) throw new StateError(invalidImage);
    try {
      await this.#host.invoke('cn.kestrafe.customer/photo_library', 'saveImage', { bytes });
    } catch (error) {
      if (error instanceof HostMethodMissing) throw new StateError('当前设备暂不支持保存图片');
      if (!(error instanceof HostError)) throw error;
      throw new StateError(messages[error.code] ?? '保存失败，请稍后重试');
    }
  }
}

export const photoLibraryServiceProvider = provider(
  'photoLibraryService',
  () => new PhotoLibraryService(host),
  { keep: true },
);
