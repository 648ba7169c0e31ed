/*
 * Maps the status of a withdrawal to its label and colour, for the tag shown in lists and sheets
 * and for the bare text.
 */
import { lookupTable } from '#runtime/lookup-table.ts';
import { CorvaneText } from '#shared/ui/text/corvane-text.tsx';
import type { ColorName } from '#shared/ui/theme/theme.ts';

const looks = lookupTable<readonly [label: string, color: ColorName]>({
  SUCCEEDED: ['已到账', 'onSurface'],
  FAILED: ['提现失败', 'error'],
  RETURNED: ['提现退回', 'warning'],
  CANCELLED: ['已取消', 'onSurfaceVariant'],
});

/**
 * Whatever has no entry counts as under way: CREATED and PROCESSING as well as a status unknown
 * here.
 */
const lookOf = (status: string) => looks[status] ?? (['处理中', 'info'] as const);

export const withdrawalStatusText = (status: string) => lookOf(status)[0];

/** How far a withdrawal has come. */
export function WithdrawalStatus({ status }: { status: string }) {
  const [label, color] = lookOf(status);
  return (
    <CorvaneText variant="label" color={color}>
      {label}
    </CorvaneText>
  );
}
