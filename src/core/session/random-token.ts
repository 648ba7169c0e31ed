import { base64UrlOf } from '#runtime/base64.ts';

/** A random text that is safe in addresses: four characters for every three bytes. */
export const randomToken = (byteCount: number) =>
  base64UrlOf(crypto.getRandomValues(new Uint8Array(byteCount)));
