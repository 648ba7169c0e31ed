/** Waits for something that goes on by itself, but no longer than this. */
export const waitAtMost = <T>(milliseconds: number, something: Promise<T> | undefined) =>
  Promise.race([something, new Promise<undefined>((resolve) => setTimeout(resolve, milliseconds))]);
