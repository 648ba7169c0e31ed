/** What the pages about refunds and after-sales share. */
export const CorvaneRefundDesign = {
  /** Halfway between the usual page and its cards. */
  background: '#f9fafc',
} as const;
