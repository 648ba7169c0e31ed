/** The address in a text, or `undefined`. (`URL.canParse` is newer than the oldest WebView that we support.) */
export function readUrl(text: string, base?: string): URL | undefined {
  try {
    return new URL(text, base);
  } catch {
    return undefined;
  }
}
