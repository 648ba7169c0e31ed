/** The number as it is printed on the card, without the gaps. */
export const normalizeBankCardNumber = (text: string) => text.replace(/\s/g, '');
