import { expect, test, vi } from 'vitest';
import { type Host, HostError, HostMethodMissing } from '#platform/host/index.ts';
import { PhotoLibraryService } from './photo-library-service.ts';

function libraryOf(saveImage: () => Promise<void>) {
  const invoke = vi.fn(saveImage);
  return { invoke, library: new PhotoLibraryService({ invoke } as unknown as Host) };
}

test('only pictures of 1 byte to 10 MiB reach the phone', async () => {
  const { invoke, library } = libraryOf(async () => {});
  await library.saveImage(new Uint8Array(10_485_760));
  expect(invoke).toHaveBeenCalledOnce();
  for (const size of [0, 10_485_761]) {
    await expect(library.saveImage(new Uint8Array(size))).rejects.toThrow('图片无效，请重新选择图片后重试');
  }
  expect(invoke).toHaveBeenCalledOnce();
});

test.each([
  [new HostMethodMissing('photo_library', 'saveImage'), '当前设备暂不支持保存图片'],
  [new HostError('SCREENSHOT_REQUIRED'), '当前安卓版本不支持直接保存，请截图保存图片'],
  [new HostError('PERMISSION_DENIED'), '未获得相册保存权限，请在系统设置中允许添加照片'],
  [new HostError('DISK', 'no such volume'), '保存失败，请稍后重试'],
])('people read why a picture was not saved: %s', async (failure, text) => {
  const { library } = libraryOf(() => Promise.reject(failure));
  await expect(library.saveImage(new Uint8Array(1))).rejects.toThrow(text);
});
