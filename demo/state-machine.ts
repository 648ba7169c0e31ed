import { Refusal } from './envelope.ts';

/** Each step with the states that it leads from, and the one that it leads to. */
export type Steps<State extends string> = Readonly<
  Record<string, readonly [from: readonly State[], to: State]>
>;

interface Subject<State extends string> {
  status: State;
}

export function canStep<State extends string, Table extends Steps<State>>(
  steps: Table,
  { status }: Subject<State>,
  step: keyof Table,
) {
  return (steps[step] as Table[string])[0].includes(status);
}

/** Takes a step, or refuses it to whoever acts on a state that is gone. */
export function takeStep<State extends string, Table extends Steps<State>>(
  steps: Table,
  subject: Subject<State>,
  step: keyof Table,
) {
  if (!canStep(steps, subject, step)) {
    throw new Refusal(409, 'STATE_CHANGED', '状态已更新，请刷新后按最新状态操作');
  }
  subject.status = (steps[step] as Table[string])[1];
}
