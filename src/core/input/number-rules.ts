/** Eleven digits, exactly as they are sent. */
export const isChineseMainlandMobileNumber = (text: string) => /^1[3-9]\d{9}$/.test(text);

/** The digits alone, without the country's code. */
export function normalizeChineseMainlandPhone(text: string) {
  const digits = text.replace(/\D/g, '');
  return digits.length > 11 && digits.startsWith('86') ? digits.slice(2) : digits;
}

/** Whether a number is valid once it is normalized. */
export const isValidChineseMainlandPhone = (text: string) =>
  isChineseMainlandMobileNumber(normalizeChineseMainlandPhone(text));

const normalizeChineseIdentityNumber = (text: string) => text.replace(/\s/g, '').toUpperCase();

/** Checks form, birthday and check character of a resident's identity number. */
export function isValidChineseIdentityNumber(text: string) {
  const number = normalizeChineseIdentityNumber(text);
  return (
    /^\d{17}[\dX]$/.test(number) && isRealDay(number.slice(6, 14)) && number[17] === checkCharacter(number)
  );
}

/** Checks the form of an organisation's unified social credit code. */
export const isValidUnifiedSocialCreditCode = (text: string) =>
  /^[0-9A-HJ-NPQRTUWXY]{18}$/.test(normalizeChineseIdentityNumber(text));

/** Takes `YYYYMMDD`. A date that doesn't exist would be parsed as another one. */
function isRealDay(digits: string) {
  const day = digits.replace(/(....)(..)(..)/, '$1-$2-$3');
  const date = new Date(day);
  return !Number.isNaN(date.getTime()) && date.toISOString().startsWith(day);
}

const weights = [7, 9, 10, 5, 8, 4, 2, 1, 6, 3, 7, 9, 10, 5, 8, 4, 2];

/** ISO 7064, MOD 11-2. */
function checkCharacter(number: string) {
  const sum = weights.reduce((total, weight, index) => total + weight * Number(number[index]), 0);
  return '10X98765432'[sum % 11];
}

/** The number without the gaps that are printed on the card. */
export const normalizeBankCardNumber = (text: string) => text.replace(/\s/g, '');

/** The number as it is printed on the card, in groups of four: `6222 0212 34`. */
export const groupBankCardNumber = (text: string) =>
  (normalizeBankCardNumber(text).match(/.{1,4}/g) ?? []).join(' ');
