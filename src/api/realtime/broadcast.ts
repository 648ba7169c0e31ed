/** A source that tells each value to whoever listens at that moment. */
export class Broadcast<Value = void> {
  private readonly listeners = new Set<(value: Value) => void>();

  /** Answers how to stop listening. */
  listen(listener: (value: Value) => void) {
    const own = (value: Value) => listener(value);
    this.listeners.add(own);
    return () => {
      this.listeners.delete(own);
    };
  }

  emit(value: Value) {
    for (const listener of [...this.listeners]) if (this.listeners.has(listener)) listener(value);
  }
}
