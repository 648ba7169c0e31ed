/** Keeps a number with what it counts: “1203 室” never ends one line and begins the next. */
export const unbrokenAddress = (address: string) => address.replace(/(\d) (?=\p{Script=Han})/gu, '$1\u00a0');
