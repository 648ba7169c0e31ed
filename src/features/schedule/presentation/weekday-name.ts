/** `一` to `日`. */
export const weekdayCharacter = (dayOfWeek: number) => '一二三四五六日'[dayOfWeek - 1] ?? '';

/** `周一` to `周日`; Monday is 1. */
export const weekdayName = (dayOfWeek: number) => `周${weekdayCharacter(dayOfWeek)}`;
