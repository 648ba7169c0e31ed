import { compressedImageMultipartFile } from '#core/media/upload-image-preprocessor.ts';
import type { UploadFilePart } from './client/multipart-form.ts';

/** Compressed pictures for one field of a form. They are made one after the other: each takes much memory. */
export async function compressedImageFiles(field: string, paths: readonly string[]) {
  const files: UploadFilePart[] = [];
  for (const path of paths) files.push(await compressedImageMultipartFile(field, path));
  return files;
}
