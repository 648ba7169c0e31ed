import { ReadableError } from '#core/errors/readable-error.ts';
import { withTimeLimit } from '#core/errors/time-limit.ts';
import { files } from '#platform/files/index.ts';
import type { ChosenMedia } from './chosen-media.ts';
import { coverOfChosen } from './video-cover.ts';
import { videoLength } from './video-length.ts';

const longestSeconds = 300;
const tooLong = '单个视频最长可发送 5 分钟';

/**
 * Why a video that was just chosen can't be sent, before it is copied. It may still have to come from far away, so this
 * is only a short look: `describeChatVideo` has the last word.
 */
export async function refusalOf(video: File): Promise<string | undefined> {
  const seconds = await withTimeLimit(2_000, videoLength(video)).catch(() => 0);
  return seconds > longestSeconds ? tooLong : undefined;
}

/** What a chat tells of a video besides itself. Fails with a text for people if it can't be sent. */
export async function describeChatVideo(
  { file, cover, durationSeconds }: Omit<ChosenMedia, 'type'>,
  round: (seconds: number) => number,
) {
  const seconds = durationSeconds ?? (await videoLength(file));
  if (seconds > longestSeconds) throw new ReadableError(tooLong);
  const picture = await coverOfChosen({ file, cover }, '视频封面生成失败，请重新选择视频');
  const thumbnailPath = files.temporary('jpg');
  await files.write(thumbnailPath, picture);
  return {
    durationSeconds: Math.min(Math.max(round(seconds), 1), longestSeconds),
    thumbnailPath,
  };
}
