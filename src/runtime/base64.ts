export function base64Of(bytes: Uint8Array): string {
  // A call takes only so many arguments.
  const step = 0x8000;
  let binary = '';
  for (let start = 0; start < bytes.length; start += step) {
    binary += String.fromCharCode(...bytes.subarray(start, start + step));
  }
  return btoa(binary);
}

/** The same for addresses and the names of files. */
export const base64UrlOf = (bytes: Uint8Array) =>
  base64Of(bytes).replaceAll('+', '-').replaceAll('/', '_').replaceAll('=', '');

export const bytesOfBase64 = (text: string) =>
  Uint8Array.from(atob(text), (character) => character.charCodeAt(0));
