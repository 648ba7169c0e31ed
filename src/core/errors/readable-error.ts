/** A failure whose message is written for people: turned into text, it reads as just that message. */
export class ReadableError extends Error {
  override toString() {
    return this.message;
  }
}
