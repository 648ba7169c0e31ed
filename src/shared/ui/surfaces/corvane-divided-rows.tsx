import { Children, Fragment, type ReactNode } from 'react';
import { CorvaneInsetDivider } from './corvane-divider.tsx';

interface CorvaneDividedRowsProps {
  /** A row left out by a condition, `{isOpen && <Row />}`, leaves no line behind. */
  children: ReactNode;
  /** Where the lines start: mostly where the texts of the rows do. */
  indent?: number;
  endIndent?: number;
}

/** The rows of a card, with a line between each two. */
export function CorvaneDividedRows({ children, indent = 16, endIndent = 16 }: CorvaneDividedRowsProps) {
  return Children.toArray(children).map((row, place) => (
    // biome-ignore lint/suspicious/noArrayIndexKey: the rows carry keys of their own
    <Fragment key={place}>
      {place > 0 && <CorvaneInsetDivider indent={indent} endIndent={endIndent} />}
      {row}
    </Fragment>
  ));
}
