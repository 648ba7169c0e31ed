import { HostError, HostMethodMissing } from '#platform/host/index.ts';

/** Waits for the host's answer; one that refuses, or doesn't know the method, counts as having said `otherwise`. */
export async function answerOr<T>(otherwise: T, answer: Promise<T>): Promise<T> {
  try {
    return await answer;
  } catch (error) {
    if (error instanceof HostError || error instanceof HostMethodMissing) return otherwise;
    throw error;
  }
}
