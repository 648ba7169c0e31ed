/*
 * Reads the uploaded files of the form field `files` into memory.
 */
import type { Context } from 'hono';
import type { Photo } from './orders/order.ts';

/** The photos of an upload. */
export async function photosOf(c: Context): Promise<Photo[]> {
  const { files = [] } = await c.req.parseBody({ all: true });
  // One file comes alone, several as an array; `flat` makes a list of either. Other values drop
  // out before the numbering, so ids run on without gaps.
  return Promise.all(
    [files]
      .flat()
      .filter((file) => file instanceof File)
      .map(async (file, index) => ({
        id: `${c.get('requestId')}-${index + 1}`,
        type: file.type,
        bytes: new Uint8Array(await file.arrayBuffer()),
      })),
  );
}
