import { lookupTable } from '#runtime/lookup-table.ts';

/** What people call the large banks, and what those are called in full. */
const aliases = lookupTable({
  工行: '中国工商银行',
  icbc: '中国工商银行',
  农行: '中国农业银行',
  abc: '中国农业银行',
  中行: '中国银行',
  boc: '中国银行',
  建行: '中国建设银行',
  ccb: '中国建设银行',
  交行: '交通银行',
  bocom: '交通银行',
  邮储: '中国邮政储蓄银行',
  邮政: '中国邮政储蓄银行',
  招行: '招商银行',
  cmb: '招商银行',
  浦发: '上海浦东发展银行',
});

const abbreviations = [
  ['农商行', '农村商业银行'],
  ['农商银行', '农村商业银行'],
  ['农商', '农村商业'],
  ['农信', '农村信用'],
] as const;

/** The banks that somebody may mean by these words, in the order of the list. */
export function searchReceivingBanks(banks: readonly string[], query: string): readonly string[] {
  const words = query.trim().toLowerCase();
  if (!words) return banks;
  const fullName = abbreviations.reduce(
    (text, [short, long]) => text.replaceAll(short, long),
    aliases[words] ?? words,
  );
  return banks.filter((name) => name.includes(fullName) || name.includes(words));
}
