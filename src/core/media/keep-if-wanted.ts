/**
 * To be called with the writing of a message's file. Whoever removes messages removes their files afterwards, and whoever
 * has written a file asks afterwards whether its message is still there. In whatever order the two happen, nothing is left
 * over and nothing needed is lost.
 */
export async function keepIfWanted(
  writing: Promise<unknown>,
  isWanted: () => Promise<boolean>,
  remove: () => unknown,
): Promise<void> {
  await writing;
  let isKept = false;
  try {
    isKept = await isWanted();
  } finally {
    if (!isKept) await remove();
  }
}
