/** Whether this browser or WebView can run the app. On Android that takes WebView 109 or later. */
export async function isSupported(): Promise<boolean> {
  try {
    await navigator.storage.getDirectory();
    return 'createWritable' in FileSystemFileHandle.prototype && 'locks' in navigator && 'subtle' in crypto;
  } catch {
    return false;
  }
}
