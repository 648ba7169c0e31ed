/** A failure whose message is written for people. As a text it is just that message. */
export class ReadableError extends Error {
  override toString() {
    return this.message;
  }
}
