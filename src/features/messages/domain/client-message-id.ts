let last = 0;

/** A new one for each message. It always grows, though the clock counts milliseconds and may be set back. */
export function createChatClientMessageId() {
  last = Math.max(last + 1, Date.now() * 1000);
  return `c_${last}`;
}
