import { SessionExpiredException } from '#api/client/errors.ts';
import type { Followable } from '#runtime/providers/index.ts';

// biome-ignore lint/suspicious/noExplicitAny: passes on the operations of every form.
type Operation = (...parts: any[]) => any;

interface Closable {
  close(): unknown;
}

/** What can wait until the code is there: what returns a promise, and, named `watch…`, what can be followed. */
export type OpenedLater<Part> = {
  readonly [Name in keyof Part as Part[Name] extends (
    ...parts: never
  ) => Name extends `watch${string}` ? Followable<unknown> : Promise<unknown>
    ? Name
    : never]: Part[Name];
} & { close(): Promise<void> };

/**
 * Something large that an account has open, such as a store with its database: its code loads with the first use. Once
 * it is closed, every operation fails like a request without a session.
 */
export function openedLater<Code, Part extends Closable>(
  load: () => Promise<Code>,
  open: (code: Code) => Part,
): OpenedLater<Part> {
  let opening: Promise<Part> | undefined;
  let part: Part | undefined;
  let isClosed = false;
  const loadAndOpen = async () => {
    const code = await load();
    if (isClosed) throw new SessionExpiredException();
    part = open(code);
    return part;
  };
  const opened = () => {
    if (isClosed) return Promise.reject(new SessionExpiredException());
    opening ??= loadAndOpen().catch((error) => {
      opening = undefined;
      throw error;
    });
    return opening;
  };
  const operation = (part: Part, name: string) =>
    (part as unknown as Record<string, Operation>)[name]?.bind(part) as Operation;

  const close = async () => {
    isClosed = true;
    await part?.close();
  };
  /** What is followed begins as soon as the code is there. */
  const follow =
    (name: string): Operation =>
    (...parts) =>
    (emit: Operation, fail: Operation) => {
      let stop: Operation | undefined;
      let isStopped = false;
      opened().then((part) => {
        if (!isStopped) stop = operation(part, name)(...parts)(emit, fail);
      }, fail);
      return () => {
        isStopped = true;
        stop?.();
      };
    };
  return new Proxy(
    { close },
    {
      get(own, name) {
        // An await asks whatever it gets for `then`.
        if (typeof name !== 'string' || name === 'then') return undefined;
        if (name === 'close') return own.close;
        if (name.startsWith('watch')) return follow(name);
        return async (...parts: unknown[]) => operation(await opened(), name)(...parts);
      },
    },
  ) as unknown as OpenedLater<Part>;
}

/** The same for the time when nobody is signed in. */
export const neverOpened = <Part extends Closable>() =>
  openedLater<never, Part>(
    () => Promise.reject(new SessionExpiredException()),
    (code) => code,
  );
