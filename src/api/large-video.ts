/** From this size on a video is uploaded in parts. */
export const largeVideoBytes = 4 * 1024 * 1024;
