import { createContext, type ReactNode, useContext, useState } from 'react';
import { Broadcast } from '#runtime/broadcast.ts';

/** Lets one cell of a list be open at a time. */
export class SwipeActionGroup {
  #openCell: unknown;
  readonly #changes = new Broadcast();
  readonly listen = this.#changes.listen;

  get openCell(): unknown {
    return this.#openCell;
  }

  /** The cell with this id is the open one from now on; `undefined` closes them all. */
  set openCell(cellId: unknown) {
    if (cellId === this.#openCell) return;
    this.#openCell = cellId;
    this.#changes.emit();
  }
}

const GroupContext = createContext<SwipeActionGroup | undefined>(undefined);

/** The group that this component lies in, if there is one. */
export function useSwipeActionGroup() {
  return useContext(GroupContext);
}

/** Put around a list: at most one of its `CorvaneSwipeActionCell`s is open. */
export function CorvaneSwipeActionGroup({ children }: { children: ReactNode }) {
  const [group] = useState(() => new SwipeActionGroup());
  return <GroupContext value={group}>{children}</GroupContext>;
}
