/** Makes a mistake as visible as any uncaught one, without stopping the work at hand. */
export function reportUncaught(error: unknown): void {
  queueMicrotask(() => {
    throw error;
  });
}
