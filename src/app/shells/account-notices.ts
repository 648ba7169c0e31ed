import { provider } from '#runtime/providers/index.ts';

/**
 * While it is in use, the backend tells of changed switches and of a technician's approval. They come with the
 * conversations, whose list will keep the connection itself.
 */
export const accountNoticesProvider = provider('accountNotices', () => undefined);
