import type { ReactNode } from 'react';
import { CorvaneCell } from './corvane-cell.tsx';
import { CorvaneCellTrailing } from './corvane-cell-trailing.tsx';

interface CorvaneDisclosureCellProps {
  title: ReactNode;
  value?: ReactNode;
  leading?: ReactNode;
  minTileHeight?: number;
  onTap?: () => void;
  testId?: string;
}

/** A row that opens something: `<CorvaneDisclosureCell title="服务地址" value="未设置" onTap={…} />`. */
export function CorvaneDisclosureCell({ value, minTileHeight, ...cell }: CorvaneDisclosureCellProps) {
  return (
    <CorvaneCell
      {...cell}
      minHeight={minTileHeight}
      trailing={<CorvaneCellTrailing value={value} showArrow />}
    />
  );
}
