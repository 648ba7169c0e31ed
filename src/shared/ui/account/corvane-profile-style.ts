/** The warm colours of the pages under 我的. */
export const CorvaneProfileStyle = {
  pageBackground: '#f7f4ef',
  /** Lies under the pictures of shortcuts and settings. */
  iconSurface: '#fcf3e7',
} as const;
