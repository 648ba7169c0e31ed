import { isDiskFull } from '#platform/full-disk.ts';

/**
 * A picture of a chat, from its file on this device. Where there is no room for one, it is fetched for whoever looks at it
 * now, and isn't kept.
 */
export async function keptOrFetched(
  keep: () => Promise<Blob | undefined>,
  fetch: () => Promise<Uint8Array>,
): Promise<Blob | undefined> {
  try {
    return await keep();
  } catch (error) {
    if (!isDiskFull(error)) throw error;
    return new Blob([new Uint8Array(await fetch())]);
  }
}
