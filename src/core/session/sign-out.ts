import { port } from '#runtime/providers/index.ts';

/**
 * Ends the session. It never fails: in the rare case that the person has to stay signed in, the application's root
 * tells why.
 */
export const signOutProvider = port<() => Promise<void>>('signOutProvider');
