import type { UploadFilePart } from '#api/client/multipart-form.ts';
import { ReadableError } from '#core/errors/readable-error.ts';
import { files } from '#platform/files/index.ts';

/** One of the app's files as a part of a form. Its bytes stay on the disk until they are sent. */
export async function uploadFileFromPath(field: string, path: string): Promise<UploadFilePart> {
  const content = await files.read(path);
  if (!content) throw new ReadableError('文件已不存在，请重新选择');
  return { field, content, fileName: content.name };
}
