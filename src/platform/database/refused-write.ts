let hadNoRoom = false;

/**
 * SQLite only learns that a write was refused, not why. What the browser said passes by here, on its way to the log:
 * without room it refuses a write, or cuts it short, which the file pool reports in words of its own.
 */
export function noteRefusedWrite(...report: readonly unknown[]): void {
  hadNoRoom = report.some(
    (part) =>
      part instanceof Error &&
      (part.name === 'QuotaExceededError' || part.message === 'Unknown write() failure.'),
  );
}

/** Whether the write at hand was refused for want of room. */
export function takeRefusalForRoom(): boolean {
  const answer = hadNoRoom;
  hadNoRoom = false;
  return answer;
}
