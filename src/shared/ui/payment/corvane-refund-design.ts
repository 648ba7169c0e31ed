/** What the pages about refunds and after-sales share. */
export const CorvaneRefundDesign = {
  /** Half way between that of other pages and that of the cards. */
  background: '#f9fafc',
} as const;
