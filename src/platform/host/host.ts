import type {
  AnswerOf,
  AppCalls,
  AppChannel,
  AppMethod,
  ArgumentsOf,
  EventChannel,
  HostCalls,
  HostChannel,
  HostEvents,
  HostMethod,
} from './contract.ts';

/** The one door to what the phone supplies. */
export interface Host {
  /**
   * Calls the host: `await host.invoke('cn.kestrafe.customer/privacy_consent', 'isAccepted')`.
   * Fails with `HostError` when the host refuses and with `HostMethodMissing` when it doesn't know the method.
   */
  invoke<C extends HostChannel, M extends HostMethod<C>>(
    channel: C,
    method: M,
    ...args: ArgumentsOf<HostCalls[C][M]>
  ): Promise<AnswerOf<HostCalls[C][M]>>;

  /** Listens to a channel of events until the returned function is called. */
  events<C extends EventChannel>(
    channel: C,
    listener: (event: HostEvents[C]) => void,
    onError?: (error: HostError) => void,
  ): () => void;

  /** Answers a call from the host until the returned function is called; the latest handler answers. */
  handle<C extends AppChannel, M extends AppMethod<C>>(
    channel: C,
    method: M,
    handler: (
      ...args: ArgumentsOf<AppCalls[C][M]>
    ) => AnswerOf<AppCalls[C][M]> | Promise<AnswerOf<AppCalls[C][M]>>,
  ): () => void;
}

/** The host knows the method and could not do it. */
export class HostError extends Error {
  override readonly name = 'HostError';
  readonly code: string;
  readonly details: unknown;

  constructor(code: string, message = '', details?: unknown) {
    super(message);
    this.code = code;
    this.details = details;
  }
}

/** What a host says about a failure, if it is written for people: those texts are Chinese, and no exception's is. */
export const hostTextForPeople = (text: string | undefined) =>
  text && /\p{Script=Han}/u.test(text) ? text.trim() : undefined;

/** The host doesn't know the channel or the method. */
export class HostMethodMissing extends Error {
  override readonly name = 'HostMethodMissing';

  constructor(channel: string, method: string) {
    super(`The host has no ${channel} ${method}`);
  }
}
