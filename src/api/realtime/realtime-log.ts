/** Diagnostics under the name of their channel. Tokens and what people write to each other never go in. */
export function realtimeLog(channel: 'corvane.realtime' | 'corvane.order_realtime') {
  return {
    info: (...message: unknown[]) => console.info(`[${channel}]`, ...message),
    warn: (...message: unknown[]) => console.warn(`[${channel}]`, ...message),
  };
}
