/** Searches begin when a person stops typing for this long. */
const pauseMs = 350;

export const typingPause = () => new Promise<void>((resolve) => setTimeout(resolve, pauseMs));
