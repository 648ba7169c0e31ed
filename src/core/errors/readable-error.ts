/** A failure whose message is written for people. As a text it is just that message. */
export class ReadableError extends Error {
  override toString() {
    return this.message;
  }
}

/** One whose reason code can check, too. */
export class CodedError<Code extends string = string> extends ReadableError {
  readonly code: Code;

  constructor(code: Code, message: string, options?: ErrorOptions) {
    super(message, options);
    this.code = code;
  }
}
