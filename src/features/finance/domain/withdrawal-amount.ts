const pattern = /^(\d{1,7})(?:\.(\d{0,2}))?$/;
const mostCents = 100_000_000;
export const leastWithdrawalCents = 100;

/** What somebody typed as an amount in yuan, in cents. */
export function parseWithdrawalAmountCents(text: string): number | undefined {
  const [, yuan, fraction = ''] = pattern.exec(text.trim()) ?? [];
  if (yuan === undefined) return undefined;
  const cents = Number(yuan) * 100 + Number(fraction.padEnd(2, '0'));
  return cents > mostCents ? undefined : cents;
}

type Verdict =
  | { readonly amountCents: number; readonly message?: never }
  | { readonly amountCents?: never; readonly message: string };

/** The amount, or why it can't be withdrawn. */
export function validateWithdrawalAmount(text: string, withdrawableCents: number): Verdict {
  const amountCents = parseWithdrawalAmountCents(text);
  if (amountCents === undefined) return { message: '请输入有效金额，最多两位小数且不超过100万元' };
  if (amountCents < leastWithdrawalCents) return { message: '提现金额不能低于 1.00 元' };
  if (amountCents > withdrawableCents) return { message: '申请金额超过可提现余额' };
  return { amountCents };
}
