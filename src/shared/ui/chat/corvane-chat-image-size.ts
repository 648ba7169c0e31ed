const widest = 196;
const tallest = 260;

/** How large a picture is drawn in a chat. Tall ones are drawn smaller, so that they don't fill the screen. */
export function conversationImageDisplaySize(width: number | undefined, height: number | undefined) {
  if (!width || !height || width < 0 || height < 0) return { width: widest, height: 148 };
  const steepness = height / width;
  const shrunk = steepness >= 2 ? 2 / 3 : steepness >= 4 / 3 ? 5 / 6 : 1;
  const shownHeight = Math.min(widest * steepness, tallest);
  const within = (side: number, limit: number) => Math.min(Math.max(Math.round(side * shrunk), 1), limit);
  return { width: within(shownHeight / steepness, widest), height: within(shownHeight, tallest) };
}
