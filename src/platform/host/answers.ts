import type { AnswerOf, ArgumentsOf, HostCalls, HostChannel, HostMethod } from './contract.ts';

/** Functions that answer calls as a host would. What is left out is "not implemented". */
export type Answers = {
  readonly [C in HostChannel]?: {
    readonly [M in HostMethod<C>]?: (
      ...args: ArgumentsOf<HostCalls[C][M]>
    ) => AnswerOf<HostCalls[C][M]> | Promise<AnswerOf<HostCalls[C][M]>>;
  };
};

export type Answer = (...args: readonly unknown[]) => unknown;

export function findAnswer(answers: Answers, channel: string, method: string): Answer | undefined {
  const methods = Object.hasOwn(answers, channel) ? answers[channel as HostChannel] : undefined;
  return methods && Object.hasOwn(methods, method) ? (methods as Record<string, Answer>)[method] : undefined;
}
