/** What keeps the app from running here. */
export type Obstacle = 'oldBrowser' | 'noStorage' | 'safari';

/** On Android the app takes WebView 109 or later. */
export async function findObstacle(): Promise<Obstacle | undefined> {
  // Its engine silently leaves out the first rows of lists.
  if ('GestureEvent' in window) return 'safari';
  try {
    await navigator.storage.getDirectory();
    const isComplete =
      'createWritable' in FileSystemFileHandle.prototype && 'locks' in navigator && 'subtle' in crypto;
    return isComplete ? undefined : 'oldBrowser';
  } catch (error) {
    // Private windows of Firefox keep no files.
    return error instanceof DOMException && error.name === 'SecurityError' ? 'noStorage' : 'oldBrowser';
  }
}
