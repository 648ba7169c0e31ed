/** Waits for something that goes on by itself, but no longer than this. */
export const waitAtMost = (milliseconds: number, something: Promise<unknown> | undefined) =>
  Promise.race([something, new Promise((resolve) => setTimeout(resolve, milliseconds))]);
