/** Eleven digits, exactly as they are sent. */
export const isChineseMainlandMobileNumber = (text: string) => /^1[3-9]\d{9}$/.test(text);

/** The digits alone, without the country's code. */
export function normalizeChineseMainlandPhone(text: string) {
  const digits = text.replace(/\D/g, '');
  return digits.length > 11 && digits.startsWith('86') ? digits.slice(2) : digits;
}

/** Whether a number is right once it is normalized. */
export const isValidChineseMainlandPhone = (text: string) =>
  isChineseMainlandMobileNumber(normalizeChineseMainlandPhone(text));
