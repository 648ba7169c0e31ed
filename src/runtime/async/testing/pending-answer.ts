/** An answer that a test gives, or refuses, at the moment of its choice. */
export function pendingAnswer<T>() {
  let resolve!: (answer: T) => void;
  let reject!: (error: unknown) => void;
  const promise = new Promise<T>((answer, refuse) => {
    resolve = answer;
    reject = refuse;
  });
  return { promise, resolve, reject };
}
