/** Whether the person asked the phone for less motion. */
export const wantsLessMotion = () => matchMedia('(prefers-reduced-motion: reduce)').matches;

/** How to scroll to somewhere else in sight. By itself the browser scrolls smoothly for everybody. */
export const smoothly = (): ScrollBehavior => (wantsLessMotion() ? 'instant' : 'smooth');
