const separator = '；';

export const longestRemark = 200;

/** Characters as people count them: some take two places in a text. */
export const isRemarkTooLong = (remark: string) => [...remark].length > longestRemark;

/** The remark with one more phrase, unless it says that already. */
export function withPhrase(remark: string, phrase: string): string {
  const text = remark.trim();
  if (!text) return phrase;
  const isThere = (separator + text + separator).includes(separator + phrase + separator);
  return isThere ? remark : text + separator + phrase;
}
