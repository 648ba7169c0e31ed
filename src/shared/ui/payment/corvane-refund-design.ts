/** What the pages about refunds and after-sales share. */
export const CorvaneRefundDesign = {
  /** That of all pages: an order opens from a list that has it, too. */
  background: 'var(--color-background)',
} as const;
