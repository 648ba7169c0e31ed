/** Keeps a number with what it counts: neither “1203 室” nor “2 单元” ends one line and begins the next. */
export const unbrokenAddress = (address: string) =>
  address
    .replace(/(\d) (?=\p{Script=Han})/gu, '$1\u00a0')
    .replace(/(?<=\d\s?\p{Script=Han})(?=\p{Script=Han}(?!\p{Script=Han}))/gu, '\u2060');
