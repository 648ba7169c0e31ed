import { SessionExpiredException } from '#api/client/errors.ts';
import type { ConversationRepository } from '../domain/conversation-repository.ts';
import type { RemoteConversationRepository } from './remote-conversation-repository.ts';

type Repository = RemoteConversationRepository;
// biome-ignore lint/suspicious/noExplicitAny: passes on the operations of every form.
type Operation = (...parts: any[]) => any;

/** The conversations of an account, whose code and database load with the first use. */
export function deferredConversations(
  open: () => Promise<Repository>,
): ConversationRepository & { close(): Promise<void> } {
  let opening: Promise<Repository> | undefined;
  let isClosed = false;
  const opened = () => {
    if (isClosed) return Promise.reject(new SessionExpiredException());
    opening ??= open().catch((error) => {
      opening = undefined;
      throw error;
    });
    return opening;
  };
  const operation = (repository: Repository, name: string) =>
    (repository as unknown as Record<string, Operation>)[name]?.bind(repository) as Operation;

  const own: Record<string, Operation> = {
    async close() {
      isClosed = true;
      await (await opening?.catch(() => undefined))?.close();
    },
    disconnect: () => void opening?.then((repository) => repository.disconnect()).catch(() => {}),
  };
  /** What is followed begins as soon as the code is there. */
  const follow =
    (name: string): Operation =>
    (...parts) =>
    (emit: Operation, fail: Operation) => {
      let stop: Operation | undefined;
      let isStopped = false;
      opened().then((repository) => {
        if (!isStopped) stop = operation(repository, name)(...parts)(emit, fail);
      }, fail);
      return () => {
        isStopped = true;
        stop?.();
      };
    };
  return new Proxy(own, {
    get(_, name) {
      // An await asks whatever it gets for `then`.
      if (typeof name !== 'string' || name === 'then') return undefined;
      if (own[name]) return own[name];
      if (name.startsWith('watch')) return follow(name);
      return async (...parts: unknown[]) => operation(await opened(), name)(...parts);
    },
  }) as unknown as ConversationRepository & { close(): Promise<void> };
}

/** For the time when nobody is signed in. */
export const nobodysConversations = deferredConversations(async () => {
  throw new SessionExpiredException();
});
