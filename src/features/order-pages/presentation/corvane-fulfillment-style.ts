/** What the pages of a visit share. */
export const CorvaneFulfillmentStyle = {
  /** A panel that waits for something: the service code, a photo. */
  surface: '#fff9e5',
} as const;
